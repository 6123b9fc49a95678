local parts = {}
for i = 0, 399 do parts[#parts + 1] = "order" .. i .. ";customer" .. i % 17 .. ";" .. i % 9 + 1 .. ";" .. i * 3 .. "\n" end
local text = table.concat(parts)
local function split(line, separator)
  local fields, from = {}, 1
  while true do
    local to = line:find(separator, from, true)
    if not to then fields[#fields + 1] = line:sub(from); return fields end
    fields[#fields + 1] = line:sub(from, to - 1)
    from = to + 1
  end
end
local function read(text, totals)
  local from, lines = 1, 0
  while from <= #text do
    local to = text:find("\n", from, true)
    local line = text:sub(from, to - 1)
    local fields = split(line, ";")
    local customer = fields[2]
    if totals[customer] == nil then totals[customer] = 0 end
    totals[customer] = totals[customer] + math.tointeger(tonumber(fields[3])) * math.tointeger(tonumber(fields[4]))
    lines = lines + 1
    from = to + 1
  end
  return lines
end
local totals, lines = {}, 0
for round = 1, 300 do lines = lines + read(text, totals) end
print(lines .. " " .. totals.customer3 .. " " .. totals.customer16)
