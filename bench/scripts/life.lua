local function neighbours(world, x, y, size)
  local count = 0
  for dy = -1, 1 do
    for dx = -1, 1 do
      if dx ~= 0 or dy ~= 0 then count = count + world[(y + dy + size) % size][(x + dx + size) % size] end
    end
  end
  return count
end
local function step(world, size)
  local next = {}
  for y = 0, size - 1 do
    local row = {}
    for x = 0, size - 1 do
      local n = neighbours(world, x, y, size)
      if n == 3 then row[x] = 1
      elseif n == 2 then row[x] = world[y][x]
      else row[x] = 0 end
    end
    next[y] = row
  end
  return next
end
local size, world = 40, {}
for y = 0, size - 1 do
  world[y] = {}
  for x = 0, size - 1 do world[y][x] = (x * x + y * 3) % 4 == 0 and 1 or 0 end
end
for i = 1, 130 do world = step(world, size) end
local living = 0
for y = 0, size - 1 do for x = 0, size - 1 do living = living + world[y][x] end end
print(living)
