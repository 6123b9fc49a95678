seed = 42
hits = 0
function nextNumber()
  seed = (seed * 1309 + 13849) % 65536
  return seed
end
function throwDart()
  local x = nextNumber()
  local y = nextNumber()
  if x * x + y * y < 4294967296 then hits = hits + 1 end
end
for i = 1, 1000000 do throwDart() end
print(hits)
