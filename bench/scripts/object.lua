local Square = {}
Square.__index = Square
function Square.new(s) return setmetatable({side = s}, Square) end
function Square:area() return self.side * self.side end
local s = 0
for i = 0, 299999 do
  local o = Square.new(i % 10)
  s = s + o:area()
end
print(s)
