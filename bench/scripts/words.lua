local function run()
  local text = "it was the best of times it was the worst of times it was the age of wisdom "
  local counts = {}
  for round = 1, 20000 do
    local from = 1
    while from < #text do
      local to = text:find(" ", from, true)
      local word = text:sub(from, to - 1)
      if not counts[word] then counts[word] = 0 end
      counts[word] = counts[word] + 1
      from = to + 1
    end
  end
  return counts.times + counts.it * 3 + counts.wisdom * 7
end
print(run())
