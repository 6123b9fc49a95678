local function label(self) return self.last .. ", " .. self.first end
local function run()
  local towns = {[0] = "Kyoto", "Osaka", "Nara"}
  local people = {}
  for i = 0, 1999 do
    people[i] = {first = "first" .. i, last = "last" .. i % 100, town = towns[i % 3], label = label}
  end
  local found, length = 0, 0
  for round = 1, 1000 do
    for i = 0, 1999 do
      local p = people[i]
      if p.town == "Nara" then found = found + 1; length = length + #p:label(); p.town = "Nagoya"
      elseif p.town == "Nagoya" then p.town = "Nara" end
    end
  end
  return found + length
end
print(run())
