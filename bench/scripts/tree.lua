local function add(node, key)
  while node.key ~= key do
    local side = key < node.key and "left" or "right"
    if not node[side] then node[side] = {key = key} end
    node = node[side]
  end
end
local function depth(node)
  if not node then return 0 end
  local left, right = depth(node.left), depth(node.right)
  return 1 + (left > right and left or right)
end
local function run()
  local root = {key = 50000}
  for i = 0, 59999 do add(root, i * 7919 % 100003) end
  return depth(root)
end
print(run())
