local hub = {seen = 0}
function hub:count() self.seen = self.seen + 1 end
hub.near = {sum = 0, parent = hub}
hub.far = {sum = 0, parent = hub}
function hub.near:arrive(n) self.sum = self.sum + n; self.parent:count() end
function hub.far:arrive(n) self.sum = self.sum + n * 2; self.parent:count() end
function hub:send(n) if n % 2 == 1 then self.near:arrive(n) else self.far:arrive(n) end end
local function run()
  for i = 0, 1499999 do hub:send(i % 10) end
  return hub.seen + hub.near.sum + hub.far.sum
end
print(run())
