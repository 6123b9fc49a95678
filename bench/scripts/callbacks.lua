local function double(x) return x * 2 end
local function isOdd(x) return x % 2 == 1 end
local function each(list, change, filter)
  local sum = 0
  for i = 1, #list do
    if filter(list[i]) then sum = sum + change(list[i]) end
  end
  return sum
end
local function run()
  local list = {}
  for i = 1, 1000 do list[i] = i - 1 end
  local sum = 0
  for k = 1, 2500 do sum = sum + each(list, double, isOdd) end
  return sum
end
print(run())
