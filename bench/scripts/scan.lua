local t = "the quick brown fox jumps over the lazy dog"
local n = 0
for k = 1, 50000 do
  for i = 1, 43 do
    if t:sub(i, i) == "o" then n = n + 1 end
  end
end
print(n)
