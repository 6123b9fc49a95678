local Point = {}
Point.__index = Point
function Point:move(d)
  self.x1 = self.x1 + d
  self.y1 = self.y1 - d
  return self.x1
end
local point = setmetatable({x1 = 1, y1 = 2}, Point)
local s = 0
for i = 1, 2000000 do s = s + point:move(1) + point.y1 end
print(s)
