local function run()
  local all = {}
  for i = 0, 999 do
    all[i] = {x = i, y = i * 2 % 1000, dx = i % 7 - 3, dy = i % 5 - 2}
  end
  for step = 1, 2500 do
    for i = 0, 999 do
      local p = all[i]
      p.x = p.x + p.dx
      p.y = p.y + p.dy
      if p.x < 0 then p.x = 0; p.dx = -p.dx end
      if p.y < 0 then p.y = 0; p.dy = -p.dy end
    end
  end
  local sum = 0
  for i = 0, 999 do sum = sum + all[i].x + all[i].y end
  return sum
end
print(run())
