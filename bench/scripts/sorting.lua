local function order(a, from, to)
  if from >= to then return end
  local middle, i, j = a[(from + to) // 2], from, to
  while i <= j do
    while a[i] < middle do i = i + 1 end
    while a[j] > middle do j = j - 1 end
    if i <= j then
      local kept = a[i]
      a[i] = a[j]
      a[j] = kept
      i = i + 1
      j = j - 1
    end
  end
  order(a, from, j)
  order(a, i, to)
end
local function run(n)
  local a = {}
  for i = 0, n - 1 do a[i] = i * 7919 % 1000003 end
  order(a, 0, n - 1)
  return a[0] + a[n // 2] * 3 + a[n - 1]
end
print(run(250000))
