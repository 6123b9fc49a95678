local Line = {}; Line.__index = Line
function Line:amount() return self.count * self.price end
local Invoice = {}; Invoice.__index = Invoice
function Invoice.new() return setmetatable({total = 0, tax = 0, lines = {}}, Invoice) end
function Invoice:add(line) self.lines[#self.lines + 1] = line end
function Invoice:close(rate)
  self.total = 0
  for i = 1, #self.lines do
    local amount = self.lines[i]:amount()
    if amount > 500 then amount = amount * 0.95 end
    self.total = self.total + amount
  end
  self.tax = math.floor(self.total * rate * 100 + 0.5) / 100
  return self.total + self.tax
end
local sum = 0
for i = 0, 19999 do
  local invoice = Invoice.new()
  for k = 0, 7 do
    local line = setmetatable({}, Line)
    line.article = "A" .. k
    line.count = k + i % 3
    line.price = i % 100 + 0.5
    invoice:add(line)
  end
  sum = sum + invoice:close(0.1)
end
print(math.floor(sum + 0.5))
