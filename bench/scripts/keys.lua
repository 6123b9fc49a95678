local function run()
  local stock = {}
  for i = 0, 499 do stock["item" .. i * 7919 % 1000] = i end
  local sum = 0
  for round = 1, 3000 do
    for name in pairs(stock) do sum = sum + stock[name] end
  end
  return sum
end
print(run())
