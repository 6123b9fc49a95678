local lines = {}
for i = 0, 999 do lines[i] = {price = 0, count = 0, amount = 0} end
local function run()
  for i = 0, 999 do lines[i].price = i % 90 + 10; lines[i].count = i % 7 end
  local total = 0
  for round = 1, 1500 do
    for i = 0, 999 do
      lines[i].amount = lines[i].price * lines[i].count
      total = total + lines[i].amount
    end
  end
  return total
end
print(run())
