local function half(x)
  if x % 2 == 1 then error({message = "odd"}) end
  return x // 2
end
local function run()
  local sum = 0
  for i = 0, 999999 do
    local ok, result = pcall(half, i)
    if ok then sum = sum + result else sum = sum - 1 end
  end
  return sum
end
print(run())
