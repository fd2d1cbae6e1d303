-- An editor for fight codes. The scene calls the three functions below whenever a block was dragged.

local card = this.Owner:Child("Card")
local output, first, last = card:Child("Output"), card:Child("Begin"), card:Child("End")
local step = 224
local homes, code = {}, {}

local function move(block, x, y)
  block.Transform.LocalPosition = CS.Vector3(x, y, 0)
end

local function find(block)
  for i, other in ipairs(code) do
    if other == block then
      return i
    end
  end
end

-- Places all blocks between the fixed commands, except the one that is being dragged.
local function arrange(held)
  local start = first.Transform.LocalPosition
  for i, block in ipairs(code) do
    if block ~= held then
      move(block, start.X + i * step, start.Y)
    end
  end
  move(last, start.X + (#code + 1) * step, start.Y)
end

local function isInArea(block)
  return math.abs(block.Transform.LocalPosition.Y - output.Transform.LocalPosition.Y) < output:Get(CS.SpriteWidget).height / 2
end

-- A block that is dragged out of the area is removed from the code.
function CheckIntersectOutputArea(block)
  local index = find(block)
  if isInArea(block) then
    return true
  end
  if index then
    table.remove(code, index)
    arrange(block)
  end
  return false
end

-- Moves a block to its new place among the others. Returns true if the order has changed.
function CheckIndexChanged(block)
  if not isInArea(block) then
    return false
  end
  local before, index = find(block), 1
  for _, other in ipairs(code) do
    if other ~= block and other.Transform.LocalPosition.X < block.Transform.LocalPosition.X then
      index = index + 1
    end
  end
  if index == before then
    return false
  end
  if before then
    table.remove(code, before)
  end
  table.insert(code, index, block)
  arrange(block)
  return true
end

-- Keeps a block between the first and the last command. Returns true if it had to be moved.
function IntersectWithFixedCommand(block)
  local x = block.Transform.LocalPosition.X
  local left, right = first.Transform.LocalPosition.X + step, last.Transform.LocalPosition.X - step
  if x >= left and x <= right then
    return false
  end
  move(block, math.min(math.max(x, left), right), block.Transform.LocalPosition.Y)
  return true
end

function SetupWindow()
  for _, block in pairs(card:Child("Blocks").Children) do
    homes[block] = block.Transform.LocalPosition
    local listener = CS.EventListener.Get(block)
    listener.onDragStart = function()
      CS.EditFCode.Instance.mOnDragObj = block
    end
    listener.onDrag = function(_, movement)
      local place = block.Transform.LocalPosition
      move(block, place.X + movement.X, place.Y + movement.Y)
    end
    listener.onDragEnd = function()
      CS.EditFCode.Instance.mOnDragObj = nil
      if not find(block) then
        block.Transform.LocalPosition = homes[block]
      end
      arrange()
    end
  end
end
