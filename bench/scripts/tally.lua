local Pupil = {}; Pupil.__index = Pupil
function Pupil:mark(points)
  self.sum = self.sum + points
  self.count = self.count + 1
  if points > self.best then self.best = points end
end
function Pupil:average() return self.count == 0 and 0 or self.sum / self.count end
local function grade(points)
  if points >= 90 then return "A" end
  if points >= 75 then return "B" end
  if points >= 60 then return "C" end
  return "D"
end
local pupils = {}
for i = 0, 29 do pupils[i] = setmetatable({name = "pupil" .. i, sum = 0, count = 0, best = 0}, Pupil) end
local grades = {A = 0, B = 0, C = 0, D = 0}
for test = 0, 17999 do
  for i = 0, 29 do
    local points = (test * 31 + i * 17) % 101
    pupils[i]:mark(points)
    grades[grade(points)] = grades[grade(points)] + 1
  end
end
local best = pupils[0]
for i = 1, 29 do if pupils[i]:average() > best:average() then best = pupils[i] end end
print(best.name .. " " .. best.best .. " " .. grades.A .. " " .. grades.D)
