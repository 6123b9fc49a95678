local function pack(weights, values, limit)
  local best = {}
  for w = 0, limit do best[w] = 0 end
  for i = 1, #weights do
    for w = limit, weights[i], -1 do
      local taken = best[w - weights[i]] + values[i]
      if taken > best[w] then best[w] = taken end
    end
  end
  return best[limit]
end
local weights, values = {}, {}
for i = 0, 59 do
  weights[i + 1] = i * 7 % 23 + 3
  values[i + 1] = i * 13 % 37 + 10
end
local sum = 0
for limit = 100, 159 do sum = sum + pack(weights, values, limit * 10) end
print(sum)
