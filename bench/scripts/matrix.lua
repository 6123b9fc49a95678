local function make(n, seed)
  local rows = {}
  for i = 0, n - 1 do
    local row = {}
    for j = 0, n - 1 do row[j] = (i * seed + j) % 10 end
    rows[i] = row
  end
  return rows
end
local function run(n)
  local a, b = make(n, 3), make(n, 7)
  local sum = 0
  for i = 0, n - 1 do
    for j = 0, n - 1 do
      local cell = 0
      for k = 0, n - 1 do cell = cell + a[i][k] * b[k][j] end
      sum = sum + cell
    end
  end
  return sum
end
print(run(180))
