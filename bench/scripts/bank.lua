local Account = {}
Account.__index = Account
function Account:put(amount)
  self.balance = self.balance + amount
  if self.balance > self.highest then self.highest = self.balance end
  self.moves = self.moves + 1
end
function Account:take(amount)
  if amount > self.balance then return 0 end
  self.balance = self.balance - amount
  self.moves = self.moves + 1
  return amount
end
local function new() return setmetatable({balance = 0, highest = 0, moves = 0}, Account) end
local function run()
  local a, b = new(), new()
  for i = 0, 1999999 do
    a:put(i % 100)
    b:put(a:take(i % 30))
  end
  return a.balance + b.balance * 3 + a.highest + b.moves
end
print(run())
