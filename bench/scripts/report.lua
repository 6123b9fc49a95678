local function run()
  local out = {"<table>"}
  for i = 0, 199999 do
    out[#out + 1] = "<tr><td>" .. i .. "</td><td>" .. i % 97 * 3 .. "</td></tr>"
  end
  out[#out + 1] = "</table>"
  return #table.concat(out)
end
print(run())
