local towns = {[0] = "Kyoto", "Osaka", "Nara", "Kobe", "Otsu", "Tsu"}
local sales = {}
for i = 0, 2999 do sales[i + 1] = {town = towns[i * 7 % 6], month = i % 12 + 1, amount = i % 90 * 5} end
local sums, counts = {}, {}
local function add(key, amount)
  if sums[key] == nil then sums[key] = 0; counts[key] = 0 end
  sums[key] = sums[key] + amount
  counts[key] = counts[key] + 1
end
for round = 1, 180 do
  for i = 1, #sales do
    local sale = sales[i]
    add(sale.town, sale.amount)
    add(sale.month, sale.amount)
  end
end
print(sums.Nara .. " " .. counts.Tsu .. " " .. sums[3] .. " " .. counts[12])
