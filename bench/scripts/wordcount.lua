local text = "When the sun rose over the hill, the old man took his bag and walked down to the river. There he sat for a while, and looked at the boats that came and went."
local function count(text, counts)
  local word = ""
  for i = 1, #text do
    local c = text:sub(i, i):lower()
    if c >= "a" and c <= "z" then word = word .. c
    elseif word ~= "" then
      if counts[word] == nil then counts[word] = 0 end
      counts[word] = counts[word] + 1
      word = ""
    end
  end
  return counts
end
local counts = {}
for i = 1, 4000 do count(text, counts) end
local best, longest, most = "", "", 0
local words = {}
for word in pairs(counts) do words[#words + 1] = word end
table.sort(words)
for _, word in ipairs(words) do
  if counts[word] > most then most = counts[word]; best = word end
  if #word > #longest then longest = word end
end
print(best .. " " .. most .. " " .. longest)
