local function distance(a, b)
  local before = {}
  for j = 0, #b do before[j] = j end
  for i = 1, #a do
    local row = {}
    row[0] = i
    local letter = a:sub(i, i)
    for j = 1, #b do
      local best = before[j - 1]
      if letter ~= b:sub(j, j) then best = best + 1 end
      if before[j] + 1 < best then best = before[j] + 1 end
      if row[j - 1] + 1 < best then best = row[j - 1] + 1 end
      row[j] = best
    end
    before = row
  end
  return before[#b]
end
local words = {"kitchen", "kitten", "sitting", "mittens", "knitting", "sitter", "chicken", "thicket"}
local sum = 0
for round = 1, 250 do
  for i = 1, #words do for j = 1, #words do sum = sum + distance(words[i], words[j]) end end
end
print(sum)
