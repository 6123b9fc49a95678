local Shape = {}; Shape.__index = Shape
function Shape:area() return 0 end
function Shape:doubled() return self:area() * 2 end
local function class() local c = setmetatable({}, Shape); c.__index = c; return c end
local Box, Circle, Triangle = class(), class(), class()
function Box.new(w, h) return setmetatable({width = w, height = h}, Box) end
function Box:area() return self.width * self.height end
function Circle.new(r) return setmetatable({radius = r}, Circle) end
function Circle:area() return self.radius * self.radius * 3 end
function Triangle.new(b, h) return setmetatable({base = b, height = h}, Triangle) end
function Triangle:area() return self.base * self.height // 2 end
local shapes = {}
for i = 0, 299 do
  shapes[#shapes + 1] = Box.new(i, 3)
  shapes[#shapes + 1] = Circle.new(i % 10)
  shapes[#shapes + 1] = Triangle.new(i, 4)
end
local total = 0
for round = 1, 700 do
  for i = 1, #shapes do
    local shape = shapes[i]
    total = total + shape:area()
    if (i - 1) % 4 == 0 then total = total - shape:doubled() end
  end
end
print(total)
