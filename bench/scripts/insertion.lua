local function sort(list)
  for i = 2, #list do
    local moved = list[i]
    local j = i - 1
    while j >= 1 do
      if list[j].price <= moved.price then break end
      list[j + 1] = list[j]
      j = j - 1
    end
    list[j + 1] = moved
  end
end
local list = {}
for i = 0, 3499 do list[i + 1] = {title = "article " .. i, price = i * 7919 % 10007} end
sort(list)
print(list[1].title .. " " .. list[1001].price .. " " .. list[3500].title)
