local floor = math.floor
local function run()
  local sum = 0
  for i = 0, 1999999 do
    local price = (i % 1000) * 1.05 + 0.25
    local net = price / 1.1
    sum = sum + floor(price - net) + floor(net * 2 + 0.5) % 10
  end
  return sum
end
print(run())
