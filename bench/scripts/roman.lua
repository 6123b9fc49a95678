local values = {1000, 900, 500, 400, 100, 90, 50, 40, 10, 9, 5, 4, 1}
local signs = {"M", "CM", "D", "CD", "C", "XC", "L", "XL", "X", "IX", "V", "IV", "I"}
local function toRoman(n)
  local out = ""
  for i = 1, #values do
    while n >= values[i] do
      out = out .. signs[i]
      n = n - values[i]
    end
  end
  return out
end
local digits = {I = 1, V = 5, X = 10, L = 50, C = 100, D = 500, M = 1000}
local function fromRoman(text)
  local sum, last = 0, 0
  for i = #text, 1, -1 do
    local value = digits[text:sub(i, i)]
    if value < last then sum = sum - value
    else sum = sum + value; last = value end
  end
  return sum
end
local wrong, letters = 0, 0
for n = 1, 3999 do
  for k = 1, 25 do
    local text = toRoman(n)
    letters = letters + #text
    if fromRoman(text) ~= n then wrong = wrong + 1 end
  end
end
print(wrong .. " " .. letters)
