local function isPrime(n)
  if n < 2 then return false end
  if n % 2 == 0 then return n == 2 end
  local d = 3
  while d * d <= n do
    if n % d == 0 then return false end
    d = d + 2
  end
  return true
end
local function countFactors(n)
  local found, d = 0, 2
  while d * d <= n do
    while n % d == 0 do n = n // d; found = found + 1 end
    d = d + 1
  end
  if n > 1 then found = found + 1 end
  return found
end
local primes, factors = 0, 0
for i = 0, 199999 do if isPrime(i) then primes = primes + 1 end end
for i = 2, 59999 do factors = factors + countFactors(i) end
print(primes .. " " .. factors)
