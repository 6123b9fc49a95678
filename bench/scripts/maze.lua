local function build(width, height)
  local grid = {}
  for y = 0, height - 1 do
    local row = {}
    for x = 0, width - 1 do row[x] = (x * 7 + y * 13) % 5 == 0 and 1 or 0 end
    grid[y] = row
  end
  grid[0][0] = 0
  return grid
end
local function search(grid, width, height)
  local steps = {}
  for i = 0, width * height - 1 do steps[i] = -1 end
  local dx, dy = {1, 0, -1, 0}, {0, 1, 0, -1}
  local queue = {0}
  steps[0] = 0
  local head, farthest = 1, 0
  while head <= #queue do
    local at = queue[head]
    head = head + 1
    local x = at % width
    local y = (at - x) // width
    for d = 1, 4 do
      local nx, ny = x + dx[d], y + dy[d]
      if nx >= 0 and nx < width and ny >= 0 and ny < height then
        if grid[ny][nx] == 0 then
          local next = ny * width + nx
          if steps[next] < 0 then
            steps[next] = steps[at] + 1
            farthest = steps[next]
            queue[#queue + 1] = next
          end
        end
      end
    end
  end
  return farthest + #queue
end
local sum = 0
for round = 1, 36 do sum = sum + search(build(120, 100), 120, 100) end
print(sum)
