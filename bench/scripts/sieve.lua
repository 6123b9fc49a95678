local function run(n)
  local isCrossed = {}
  local count = 0
  for i = 0, n do isCrossed[i] = 0 end
  for i = 2, n do
    if isCrossed[i] == 0 then
      count = count + 1
      for k = i * 2, n, i do isCrossed[k] = 1 end
    end
  end
  return count
end
print(run(1000000))
