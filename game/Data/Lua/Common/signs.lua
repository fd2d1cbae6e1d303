-- Shows small pictures in texts: ":lamp:" becomes one. Players may write these codes. No other codes or
-- tags in their texts have an effect.
local window = require "Common/window"

local signs = { "lamp", "coin", "card", "heart", "shell" }

-- At this font size a picture has its original size.
local fontSize, pictureSize = 32, 36
local space = "\u{A0}"

local known = {}
for _, name in ipairs(signs) do
  known[name] = true
end

-- Returns as many spaces as a picture is wide.
local function gapOf(label)
  local width = label.fontSize * (pictureSize + 2) / fontSize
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

-- Writes a text with pictures into a label. The label's text has to begin in its upper left corner.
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
  local shown = 0
  if gap then
    local font, size = label.dynamicFont, label.fontSize
    local corner = label.localCorners[1]
    local half = font:Measure(gap, size, 0) / 2
    local y = corner.Y - size * 0.69
    local linesLeft = label.maxLineCount > 0 and label.maxLineCount or math.huge
    for line in (CS.TextTools.Wrap(label, text) .. "\n"):gmatch("(.-)\n") do
      if linesLeft == 0 then
        break
      end
      linesLeft = linesLeft - 1
      local from, to = line:find(gap, 1, true)
      while from do
        shown = shown + 1
        putSign(place, shown, found[shown], corner.X + font:Measure(line:sub(1, from - 1), size, 0) + half, y, size * pictureSize // fontSize)
        from, to = line:find(gap, to + 1, true)
      end
      y = y - size - label.spacingY
    end
  end
  for i = shown, #place.Children - 1 do
    place.Children[i].Active = false
  end
end

return signs
