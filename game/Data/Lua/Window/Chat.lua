-- The chat, with the newest line at the bottom. A few objects show all lines. While the player reads old lines, they
-- keep their place; at the end, the list follows the new ones.

local window = require "Common/window"
local signs = require "Common/signs"
local text = require "Common/text"
local chat = require "Town/chat"
local people = require "Town/people"

local objects = 14
local widestLine = 700
local fadeTime = 0.15
local rise = 12

local card = this.Owner:Child("Card")
local talk = card:Child("Talk")
local view = talk:Get(CS.ScrollView)
local items = talk:Child("Items")
local list = items:Get(CS.ReuseTable)
local toTheEnd = card:Child("ToTheEnd")
local own = card:Child("Write/Own"):Get(CS.InputField)
local tabs = { chat.town, chat.whispers, chat.notices }

local open = chat.town
local shown = {} -- for each object: the index of its line
local gone, count = 0, 0 -- how many old lines had been removed when the list was last laid out, and how many were left
local hasChanged = false
local atEnd = true
local unread = 0
local risen = 1 -- from 0 to 1: how far the lines of a new tab have risen into place

local function fillLine(place, _, item)
  local line = open.lines[item + 1 - (open.lines.gone - gone)]
  shown[place] = item
  if not line then
    return
  end
  place:Child("Name").Active = not line.isOwn
  place:Child("Theirs").Active = not line.isOwn
  place:Child("Mine").Active = line.isOwn
  window.Write(place:Child("Name"), chat.Who(line))

  local bubble = place:Child(line.isOwn and "Mine" or "Theirs")
  local words = bubble:Child("Text"):Get(CS.Label)
  words.width = widestLine
  signs.Write(words.Owner, chat.Words(line))
  local sheet = bubble:Get(CS.SpriteWidget)
  sheet.width = math.ceil(words.printedSize.X) + 76
  sheet.height = math.ceil(words.printedSize.Y) + 48
  local height = sheet.height - math.floor(bubble.Transform.LocalPosition.Y)
  place:Get(CS.Widget).height = height

  local face = place:Child("Face")
  face.Transform.LocalPosition = CS.Vector3(line.isOwn and 533 or -537, 54 - height, 0)
  face:Get(CS.SpriteWidget).spriteName = line.isOwn and "keeper" or people.Portrait(line.face)
end

-- A whisper goes to whoever had whispered last when the player began to write in that tab.
local partner, isBegun
local function address()
  isBegun = partner and own.value ~= "" and (isBegun or open == chat.whispers)
  if not isBegun then
    partner = chat.whispers.partner
    own.defaultText = open == chat.whispers and partner and text("Chat_WhisperTo", chat.Who(partner)) or text "Chat_Write"
  end
end

local function showNew()
  address()
  for i, place in ipairs(tabs) do
    if place == open then
      chat.Read(place)
    end
    local count = card:Child("Tabs").Children[i - 1]:Child("New")
    count.Active = chat.New(place) > 0
    window.Write(count:Child("Text"), math.min(chat.New(place), 99))
  end
  window.Write(toTheEnd:Child("Button/Text"), unread > 0 and text("Chat_New", unread) or text "Chat_Latest")
end

local function layOut()
  gone, count, unread, atEnd = open.lines.gone, #open.lines, 0, true
  card:Child("None").Active = #open.lines == 0
  list:SetDataCount(#open.lines)
  list:ResetPosition(false)
  showNew()
end

-- Returns the object nearest to the middle of the view.
local function middleRow()
  local middle = view.panel.clipCenter.Y + view.panel.clipOffset.Y
  local found, distance
  for i = 0, #items.Children - 1 do
    local place = items.Children[i]
    local off = math.abs(place.Transform.LocalPosition.Y - place:Get(CS.Widget).height / 2 - middle)
    if place.Active and (not distance or off < distance) then
      found, distance = place, off
    end
  end
  return found
end

local function glide()
  local last = items.Children[list.lastActiveIndex]
  local panel = view.panel
  local edge = panel.clipCenter.Y + panel.clipOffset.Y - panel.clipSize.Y / 2 + panel.clipSoftness.Y
  local distance = edge - last.Transform.LocalPosition.Y + last:Get(CS.Widget).height
  if distance > 0 then
    CS.SpringPanel.Begin(talk, talk.Transform.LocalPosition + CS.Vector3(0, distance, 0), 15)
  end
end

-- Adds the lines that have come since the last frame: thousands, if the connection was away for long. The line that the player is reading
-- keeps its place, unless one of the new ones is the player's own.
local function addLines()
  local lines = open.lines
  local dropped = lines.gone - gone
  local new, isOwn = #lines + dropped - count, false
  if new == 0 then
    return showNew()
  end
  for i = math.max(1, #lines - new + 1), #lines do
    isOwn = isOwn or lines[i].isOwn
  end
  if count == 0 or not items.Active or atEnd and new > 1 or not atEnd and isOwn then
    return layOut()
  end
  gone, count = lines.gone, #lines
  local kept = atEnd and items.Children[list.lastActiveIndex] or middleRow()
  local before, wasShort = kept.Transform.LocalPosition.Y, not list.isFullAndNeedReuse
  list:SetDataCount(#lines)
  if not list.isFullAndNeedReuse then
    view:Move(CS.Vector3(0, before - kept.Transform.LocalPosition.Y, 0))
  elseif atEnd or dropped > 0 or wasShort then
    list:WrapDataMinDistance(kept.Transform, math.max(0, shown[kept] - dropped))
  end
  if atEnd then
    glide()
  else
    unread = unread + new
  end
  showNew()
end

local function switchTo(place)
  if open == place then
    return
  end
  open = place
  card:Child("Write").Active = place ~= chat.notices
  own.isSelected = place ~= chat.notices
  layOut()
  risen = 0
end

local function say()
  local words, place = own.value, open
  if words ~= "" then
    chat.Say(words, place, partner, function()
      -- The player can send the line again, unless they are elsewhere or writing another one by now. A whisper isn't put back: it would
      -- follow the player into the town, where everybody could read it.
      if place == chat.town and open == place and not this:IsNull() and own.value == "" then
        own.value = words
      end
    end)
    own.value = ""
  end
  own.isSelected = true
end

function SetupWindow()
  for _ = 1, objects do
    window.Add("Window/Chat/Line", items)
  end
  list.onGetChildWidget = function(place) return place.Owner:Get(CS.Widget) end
  list.onInitializeItem = fillLine
  window.Closes(this.Owner)
  window.Press(card:Child("Write/Send"), say)
  own.onSubmit:Add(say)
  own.onChange:Add(address)
  card:Child("Tabs"):Get(CS.UIToggleGroup):Init(function(tab)
    switchTo(tabs[tab.SiblingIndex + 1])
  end)
  window.Press(toTheEnd:Child("Button"), layOut)
  for _, name in ipairs(signs) do
    local sign = window.Add("Widgets/SignButton", card:Child("Write/Signs"))
    sign:Get(CS.SpriteWidget).spriteName = "text/" .. name
    window.Press(sign, function()
      own:Insert(":" .. name .. ":")
      own.isSelected = true
    end)
  end
  -- By itself, the grid would only arrange them after the first picture of the window.
  card:Child("Write/Signs"):Get(CS.Grid):Reposition()
end

function InitWindow()
  layOut()
  own.isSelected = card:Child("Write").Active
  for _, place in ipairs(tabs) do
    this:Bind(place.path, function() hasChanged = true end)
  end
  this:Bind("config/gamePreferences", layOut)
end

function UpdateWindow(seconds)
  if hasChanged then
    hasChanged = false
    addLines()
  end
  local spring = talk:Get(CS.SpringPanel)
  if not (spring and spring.Enabled) then
    atEnd = #open.lines == 0 or shown[items.Children[list.lastActiveIndex]] == #open.lines - 1 and list:IsLastActiveTransInView()
    unread = atEnd and 0 or unread
  end
  if risen < 1 then
    risen = math.min(1, risen + seconds / fadeTime)
    view.panel.alpha = risen
    items.Transform.LocalPosition = CS.Vector3(0, rise * (risen - 1), 0)
  end
  local panel = toTheEnd:Get(CS.Panel)
  local alpha = math.max(0, math.min(1, panel.alpha + (atEnd and -seconds or seconds) / fadeTime))
  toTheEnd.Active = alpha > 0
  panel.alpha = alpha
end
