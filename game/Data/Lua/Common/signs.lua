-- Small pictures among words: ":lamp:" becomes one. Players may write them; nothing else that they write means anything.
local window = require "Common/window"

local signs = { "lamp", "coin", "card", "heart", "shell" }

-- At letters of this size a picture is as large as it was drawn.
local letterSize, pictureSize = 32, 36
local space = "\u{A0}"

local known = {}
for _, name in ipairs(signs) do
  known[name] = true
end

-- As many spaces as a picture is wide.
local function gapOf(label)
  local width = label.fontSize * (pictureSize + 2) / letterSize
  return space:rep(math.ceil(width / label.dynamicFont:Measure(space, label.fontSize, 0)))
end

local function putSign(place, number, name, x, y, size)
  local sign = number <= #place.Children and place.Children[number - 1] or window.Add("Widgets/Sign", place)
  sign.Active = true
  sign.Transform.LocalPosition = CS.Vector3(x, y, 0)
  local picture = sign:Get(CS.SpriteWidget)
  picture.spriteName = "text/" .. name
  picture.width, picture.height = size, size
end

-- Writes words into a label whose text begins in its upper left corner.
function signs.Write(place, words)
  local label = place:Get(CS.Label)
  local found = {}
  local gap
  local text = words:gsub(space, " "):gsub(":(%l+):", function(name)
    if known[name] then
      gap = gap or gapOf(label)
      table.insert(found, name)
      return gap
    end
  end)
  label.text = text
  local put = 0
  if gap then
    local font, size = label.dynamicFont, label.fontSize
    local corner = label.localCorners[1]
    local half = font:Measure(gap, size, 0) / 2
    local y = corner.Y - size * 0.69
    local left = label.maxLineCount > 0 and label.maxLineCount or math.huge
    for line in (CS.TextTools.Wrap(label, text) .. "\n"):gmatch("(.-)\n") do
      if left == 0 then
        break
      end
      left = left - 1
      local from, to = line:find(gap, 1, true)
      while from do
        put = put + 1
        putSign(place, put, found[put], corner.X + font:Measure(line:sub(1, from - 1), size, 0) + half, y, size * pictureSize // letterSize)
        from, to = line:find(gap, to + 1, true)
      end
      y = y - size - label.spacingY
    end
  end
  for i = put, #place.Children - 1 do
    place.Children[i].Active = false
  end
end

return signs
