-- What the scripts of windows have in common.
local routine = require "Common/routine"

local window = {}

-- A misspelt child is told with the line that asked for it.
local function need(place)
  if not place then
    error("there is nothing of this name in the window", 3)
  end
end

local function press(place, f, sound)
  if not f then
    error("there is no function of this name", 3)
  end
  if not sound or sound == "empty" then
    CS.UIWindowHelp.BindButtonEvent(place, f, sound or "")
    return
  end
  CS.UIWindowHelp.BindButtonEvent(place, function(...)
    CS.SoundManager.Instance:PlaySound("Sound/" .. sound)
    f(...)
  end, "empty")
end

-- Calls f when the player presses something. Without a sound ("page", or "empty" for none) it clicks like any other.
function window.Press(place, f, sound)
  need(place)
  press(place, f, sound)
end

-- The same for what means something else each time it is filled.
function window.PressAnew(place, f, sound)
  need(place)
  CS.UIWindowHelp.ClearButtonEvent(place)
  press(place, f, sound)
end

-- What follows the name goes to the window's own function Show.
function window.Open(name, ...)
  local opened = CS.UIWindowManager.Instance:AcquireWindow(name)
  if select("#", ...) > 0 then
    opened.m_luaInjector.Sandbox.Show(...)
  end
  return opened
end

function window.Close(name)
  CS.UIWindowManager.Instance:RecycleWindow(name)
end

-- Calls f when a key is pressed, if the template of the place has a UIKeyResponser for it and nothing above waits for that key.
function window.OnKey(place, key, f)
  CS.EventListener.Get(place).onKey = function(_, struck)
    if struck == key then
      CS.EventCamera.Use(key)
      f()
    end
  end
end

-- Calls f for the key Back too.
function window.PressOrBack(place, f, sound)
  need(place)
  press(place, f, sound)
  window.OnKey(place, CS.Key.Escape, f)
end

-- Lets the cross, a touch beside the card, and the key Back close a window.
function window.Closes(owner)
  local function close()
    window.Close(owner.Name)
  end
  window.PressOrBack(owner:Child("Card/Close"), close, "empty")
  window.Press(owner:Child("Shade"), close, "empty")
end

-- Puts one of the game's own widgets into a window.
function window.Add(template, parent)
  local made = CS.ResourceManager.Instance:InstantiateTemplateAttached(template, CS.Vector3.Zero, CS.Quaternion.Identity, parent.Transform)
  if not made then
    error('there is no template "' .. template .. '"', 2)
  end
  CS.GameUtility.ChangeObjectLayer(made, parent.Layer)
  CS.UIWindowHelp.HandleObjectAttached(made)
  return made
end

function window.Write(place, text)
  need(place)
  local label = place:Get(CS.Label)
  if not label then
    error(place.Name .. " has no Label", 2)
  end
  label.text = text
end

-- Writes into a "Widgets/Bubble", which becomes as high as its text.
function window.Speak(bubble, words)
  local label = bubble:Child("Text"):Get(CS.Label)
  label.text = words
  local height = math.ceil(label.printedSize.Y) + 64
  bubble:Get(CS.SpriteWidget).height = height
  return height
end

local missing = {}

-- Shows a picture by the name that tables have for it, "Interface.icons/bread": in its own shape, as large as fits. Without a
-- height the place is as high as wide. Of a picture that isn't there nothing is seen, and the log says so once.
function window.Draw(place, icon, width, height)
  need(place)
  local sprite = place:Get(CS.SpriteWidget)
  local atlas, name = (icon or ""):match("^(.-)%.(.*)$")
  sprite.atlasPath, sprite.spriteName = atlas or "", name or ""
  local picture = sprite.atlas and sprite.atlas:GetSprite(sprite.spriteName)
  if not picture then
    if not sprite.atlas and not missing[icon or ""] then
      missing[icon or ""] = true
      CS.GameDebug.LogWarning("Window", 'there is no picture "' .. (icon or "") .. '"')
    end
    return
  end
  width = width or 64
  local scale = math.min(width / picture.width, (height or width) / picture.height)
  sprite.width, sprite.height = math.floor(picture.width * scale), math.floor(picture.height * scale)
end

-- What lies where in each list, by the list's number, and what lists will be filled with in a moment.
local orders, later = {}, {}
local patience = 0.4

local function orderOf(records)
  local order = {}
  for i, record in ipairs(records) do
    order[i] = tostring(type(record) == "table" and record.id)
  end
  return table.concat(order, " ")
end

-- Under a hand that has just clicked, no row may give way to another.
local function isPutOff(list, ...)
  local waits = later[list]
  if orders[list.InstanceId] == orderOf(select(2, ...)) or not CS.EventCamera.IsHandOn(list) then
    return false
  end
  later[list] = { ... }
  if not waits then
    routine.Start(list:Get(CS.ChildLayout), function(wait)
      wait(CS.Seconds(patience))
      local newest = later[list]
      if newest then
        later[list] = nil
        window.Fill(list, table.unpack(newest, 1, 5))
      end
    end)
  end
  return true
end

-- One row of the list for each record. show(row, record) fills it; press(record), if given, is called when it is touched, with
-- a sound of its own if there is one.
function window.Fill(list, template, records, show, press, sound)
  if isPutOff(list, template, records, show, press, sound) then
    return
  end
  orders[list.InstanceId], later[list] = orderOf(records), nil
  for i, record in ipairs(records) do
    local row = i <= #list.Children and list.Children[i - 1] or window.Add(template, list)
    row.Active = true
    show(row, record)
    if press then
      window.PressAnew(row, function() press(record) end, sound)
    end
  end
  for i = #records, #list.Children - 1 do
    list.Children[i].Active = false
  end
  list:Get(CS.ChildLayout):Reposition()
  local view = list:GetAbove(CS.ScrollView)
  if view then
    view:BringBack(true)
  end
end

-- Marks the row of a list that stands open.
function window.Mark(row, isOpen)
  row:Get(CS.SpriteWidget).spriteName = isOpen and "controls/list-row-on" or "controls/list-row"
end

-- Lets what is read now rise into its place, if its template has the tweens for it.
function window.Turn(page)
  page:Get(CS.TweenAlpha):Begin()
  page:Get(CS.TweenPosition):Begin()
end

-- Shows a line for a moment, over everything else.
function window.Hint(words)
  CS.GameEvent.Instance:Broadcast("ShowHintText", words)
end

return window
