local function build(n)
  local first
  for i = 0, n - 1 do first = {value = i, next = first} end
  return first
end
local function turn(first)
  local before
  while first do
    local next = first.next
    first.next = before
    before = first
    first = next
  end
  return before
end
local function sum(first)
  local total, each = 0, first
  while each do total = total + each.value; each = each.next end
  return total
end
local total = 0
for round = 1, 600 do total = total + sum(turn(build(1000))) end
print(total)
