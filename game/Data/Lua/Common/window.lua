-- Functions for the scripts of all windows.
local longList = require "Common/longList"

local window = {}

-- Reports a missing child with the line of the script that asked for it.
local function need(place)
  if not place then
    error("there is nothing of this name in the window", 3)
  end
end

local function press(place, f, sound)
  if not f then
    error("there is no function of this name", 3)
  end
  CS.UIWindowHelp.ClearButtonEvent(place)
  if not sound or sound == "empty" then
    CS.UIWindowHelp.BindButtonEvent(place, f, sound or "")
    return
  end
  CS.UIWindowHelp.BindButtonEvent(place, function(...)
    CS.SoundManager.Instance:PlaySound("Sound/" .. sound)
    f(...)
  end, "empty")
end

-- Calls f when the player clicks an object, in place of the function that the object had before. "sound" names a sound, such as
-- "page", or "empty" for none. Without it there is the usual click.
function window.Press(place, f, sound)
  need(place)
  press(place, f, sound)
end

-- Like window.Press, for what each click switches on or off. The second half of a double click doesn't switch it back.
function window.PressSwitch(place, f, sound)
  window.Press(place, function()
    if not CS.EventCamera.isSecondClick then
      f()
    end
  end, sound)
end

-- Opens a window. All further arguments are passed to the function Show of its script.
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

-- Calls f when a key is pressed. The object needs a UIKeyResponser for this key in its template, and
-- nothing above it may wait for the same key.
function window.OnKey(place, key, f)
  CS.EventListener.Get(place).onKey = function(_, struck)
    if struck == key then
      CS.EventCamera.Use(key)
      f()
    end
  end
end

-- Like window.Press, but also calls f for the key Back.
function window.PressOrBack(place, f, sound)
  need(place)
  press(place, f, sound)
  window.OnKey(place, CS.Key.Escape, f)
end

-- Asks the player a question, and calls f if the answer is "Yes".
function window.Ask(question, f)
  CS.GameEvent.Instance:Broadcast("ShowMessageYesNo", question, function(answer)
    if answer == "YES" then
      f()
    end
  end)
end

-- Closes a window. If the player would lose changes, "question" says so, and has to be answered first.
function window.Leave(name, question)
  if question then
    window.Ask(question, function() window.Close(name) end)
  else
    window.Close(name)
  end
end

-- Lets the player close a window with its cross, with a tap beside its card, and with the key Back. If the player would lose changes,
-- question() returns the question that comes first.
function window.Closes(owner, question)
  local function close()
    window.Leave(owner.Name, question and question())
  end
  window.PressOrBack(owner:Child("Card/Close"), close, "empty")
  window.Press(owner:Child("Shade"), close, "empty")
end

-- For a window's InitWindow: scrolls all lists back to their beginning.
function window.StartAnew(owner)
  for _, view in pairs(owner:GetAllBelow(CS.ScrollView, true)) do
    view:StartAnew()
  end
end

-- Adds an instance of a template to an object in a window, at the place of this object.
function window.Add(template, parent)
  local at = parent.Transform
  local made = CS.ResourceManager.Instance:InstantiateTemplateAttached(template, at.Position, at.Rotation, at)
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

-- Writes into a "Widgets/Bubble" and makes it as high as its text. Returns the height.
function window.Speak(bubble, words)
  local label = bubble:Child("Text"):Get(CS.Label)
  label.text = words
  local height = math.ceil(label.printedSize.Y) + 64
  bubble:Get(CS.SpriteWidget).height = height
  return height
end

local missing = {}

-- Shows a picture by its name in the tables, such as "Interface.icons/bread". It keeps its proportions and fits into width and
-- height. Without a height it fits into a square. If there is no such picture, nothing shows and the log says so once.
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

-- The order of the records in each list, by the list's InstanceId; and the arguments of window.Fill that have to wait, by list.
local orders, postponed = {}, {}
local orderSeconds = 0.4

local function orderOf(records)
  local order = {}
  for i, record in ipairs(records) do
    -- Where records have both, "id" is their kind: two boxes of lamp oil share it.
    order[i] = tostring(type(record) == "table" and (record.uid or record.id))
  end
  return table.concat(order, " ")
end

-- After a click in a list, its rows keep their order for a moment, so that a second click doesn't hit another one.
local function isPostponed(list, ...)
  local waits = postponed[list]
  if orders[list.InstanceId] == orderOf(select(2, ...)) or not CS.EventCamera.IsHandOn(list) then
    return false
  end
  postponed[list] = { ... }
  if not waits then
    -- The window manager waits, because the list may be hidden by then.
    CS.UIWindowManager.Instance:DelayInvokeInSeconds(orderSeconds, function()
      local newest = postponed[list]
      postponed[list] = nil
      if newest and not list:IsNull() then
        window.Fill(list, table.unpack(newest, 1, 5))
      end
    end)
  end
  return true
end

-- Fills a list with one row for each record. show(row, record) fills a row. press(record), if given, is called when the
-- row is clicked, with "sound" as in window.Press. A long list in a scroll view only has rows for the records in view, which
-- are filled again while it scrolls.
function window.Fill(list, template, records, show, press, sound)
  if isPostponed(list, template, records, show, press, sound) then
    return
  end
  orders[list.InstanceId], postponed[list] = orderOf(records), nil
  local view = list:GetAbove(CS.ScrollView)
  longList(list, view, records, function(number, record)
    while number > #list.Children do
      window.Add(template, list)
    end
    local row = list.Children[number - 1]
    row.Active = true
    -- If a row can't be filled, only that row is missing: servers may know things that this version of the game doesn't.
    local isFilled, mistake = xpcall(show, debug.traceback, row, record)
    if not isFilled then
      CS.GameDebug.LogError("Window", mistake)
      row.Active = false
    elseif press then
      window.Press(row, function() press(record) end, sound)
    end
    return row
  end)
  if view then
    view:BringBack(true)
  end
end

-- Highlights the row of a list whose content is open.
function window.Mark(row, isOpen)
  row:Get(CS.SpriteWidget).spriteName = isOpen and "controls/list-row-on" or "controls/list-row"
end

-- Lets a page rise into its place. Its template needs a TweenAlpha and a TweenPosition.
function window.Turn(page)
  page:Get(CS.TweenAlpha):Begin()
  page:Get(CS.TweenPosition):Begin()
end

-- Shows a line above everything else for a moment.
function window.Hint(words)
  CS.GameEvent.Instance:Broadcast("ShowHintText", words)
end

return window
