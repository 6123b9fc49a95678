local function place(row, n, columns, up, down)
  if row == n then return 1 end
  local found = 0
  for c = 0, n - 1 do
    if columns[c] + up[row + c] + down[row - c + n] == 0 then
      columns[c] = 1; up[row + c] = 1; down[row - c + n] = 1
      found = found + place(row + 1, n, columns, up, down)
      columns[c] = 0; up[row + c] = 0; down[row - c + n] = 0
    end
  end
  return found
end
local function zeros(n)
  local a = {}
  for i = 0, n - 1 do a[i] = 0 end
  return a
end
print(place(0, 11, zeros(11), zeros(22), zeros(22)))
