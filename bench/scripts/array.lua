local n = 0
for k = 1, 10 do
  local a = {}
  for i = 0, 199999 do a[i + 1] = (i * 7919) % 200003 end
  table.sort(a)
  for j = 1, 200000 do n = n + a[j] % 3 end
end
print(n)
