local stock = {moves = 0, refused = 0, shelves = {}}
for i = 0, 19 do stock.shelves[i] = {amount = 0, least = i} end
function stock:put(place, n)
  self.shelves[place].amount = self.shelves[place].amount + n
  self.moves = self.moves + 1
end
function stock:take(place, n)
  if self.shelves[place].amount < n then self.refused = self.refused + 1; return 0 end
  self.shelves[place].amount = self.shelves[place].amount - n
  self.moves = self.moves + 1
  return n
end
taken = 0
local function order(n)
  for i = 0, 19 do taken = taken + stock:take(i, n % (i + 1)) end
end
for round = 0, 39999 do
  stock:put(round % 20, 30)
  order(round)
end
print(taken .. " " .. stock.moves .. " " .. stock.refused)
