local function isLeap(year)
  if year % 400 == 0 then return true end
  if year % 100 == 0 then return false end
  return year % 4 == 0
end
local function daysIn(month, year)
  if month == 2 then return isLeap(year) and 29 or 28 end
  if month == 4 or month == 6 or month == 9 or month == 11 then return 30 end
  return 31
end
local function fridays(from, to)
  local day, found = 0, 0
  for year = from, to - 1 do
    for month = 1, 12 do
      if (day + 12) % 7 == 4 then found = found + 1 end
      day = day + daysIn(month, year)
    end
  end
  return found
end
local found = 0
for round = 1, 800 do found = found + fridays(1900, 2100) end
print(found)
