local Stack = {}; Stack.__index = Stack
function Stack.new() return setmetatable({items = {}, count = 0}, Stack) end
function Stack:push(value) self.items[self.count] = value; self.count = self.count + 1 end
function Stack:pop() self.count = self.count - 1; return self.items[self.count] end
local function reckon(text)
  local stack, from = Stack.new(), 1
  while from <= #text do
    local to = text:find(" ", from, true) or #text + 1
    local word = text:sub(from, to - 1)
    if word == "+" then stack:push(stack:pop() + stack:pop())
    elseif word == "*" then stack:push(stack:pop() * stack:pop())
    elseif word == "-" then local b = stack:pop(); stack:push(stack:pop() - b)
    else stack:push(math.tointeger(tonumber(word))) end
    from = to + 1
  end
  return stack:pop()
end
local sum = 0
for i = 1, 20000 do sum = sum + reckon("3 4 + 2 * 7 - 12 5 * + 9 3 - *") end
print(sum)
