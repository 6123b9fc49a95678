local x, y = 0.5, 0.0
for i = 1, 10000000 do
  x = x * 1.0000001 + 0.25 / (y + 1.5)
  y = y * 0.5 + x * 0.001
end
print(x)
