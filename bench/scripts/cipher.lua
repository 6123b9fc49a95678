local alphabet = "abcdefghijklmnopqrstuvwxyz"
local function shift(text, by)
  local out = ""
  for i = 1, #text do
    local c = text:sub(i, i)
    local at = alphabet:find(c, 1, true)
    if at then
      local to = (at - 1 + by) % 26 + 1
      out = out .. alphabet:sub(to, to)
    else out = out .. c end
  end
  return out
end
local text = "the quick brown fox jumps over the lazy dog, and the dog sleeps on"
for i = 0, 9999 do text = shift(text, i % 25 + 1) end
print(text)
