total = 0
local step = 3
for i = 0, 7999999 do
  if i % step == 0 then total = total + i % 100
  else total = total - 1 end
end
print(total)
