local function isCard(text)
  local sum, twice = 0, false
  for i = #text, 1, -1 do
    local digit = math.tointeger(tonumber(text:sub(i, i)))
    if twice then
      digit = digit * 2
      if digit > 9 then digit = digit - 9 end
    end
    sum = sum + digit
    twice = not twice
  end
  return sum % 10 == 0
end
local function isPalindrome(text)
  local from, to = 1, #text
  while from < to do
    if text:sub(from, from) ~= text:sub(to, to) then return false end
    from = from + 1
    to = to - 1
  end
  return true
end
local cards, palindromes = 0, 0
for i = 0, 59999 do
  if isCard("49927398" .. 10000 + i) then cards = cards + 1 end
  if isPalindrome(tostring(i)) then palindromes = palindromes + 1 end
end
print(cards .. " " .. palindromes)
