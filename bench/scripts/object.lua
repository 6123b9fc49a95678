local S = {}; S.__index = S
function S.new(s) return setmetatable({side = s}, S) end
function S:area() return self.side * self.side end
local s = 0
for i = 0, 299999 do local o = S.new(i % 10); s = s + o:area() end
print(s)
