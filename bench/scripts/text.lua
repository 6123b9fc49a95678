local s = ""
for i = 0, 4999999 do
  s = s .. "ab"
  if i % 1000 == 0 then s = "" end
  s = s .. "c"
end
print(s == "" and 1 or 0)
