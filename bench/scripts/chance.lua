local Dice = {}; Dice.__index = Dice
function Dice:next() self.seed = (self.seed * 1103 + 12345) % 1000003; return self.seed end
function Dice:throwTwo() return self:next() % 6 + self:next() % 6 + 2 end
local function bar(n)
  local out = ""
  for i = 1, n do out = out .. "*" end
  return out
end
local dice = setmetatable({seed = 7}, Dice)
local counts = {}
for i = 0, 12 do counts[i] = 0 end
for i = 1, 900000 do
  local thrown = dice:throwTwo()
  counts[thrown] = counts[thrown] + 1
end
for i = 2, 12 do print(i .. ": " .. bar(counts[i] // 6000)) end
