local function weight(kind)
  if kind == 0 then return 3
  elseif kind == 1 then return 5
  elseif kind == 2 then return 8
  elseif kind == "x" then return 1
  elseif kind == 4 then return 13
  else return 2 end
end
local function run()
  local sum = 0
  for i = 0, 3999999 do sum = sum + weight(i % 6) end
  return sum
end
print(run())
