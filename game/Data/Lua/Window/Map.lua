-- The map: six stages, each a lamp that the player lights by winning it, and the cartoon of the first evening.

local cartoon = require "Town/cartoon"
local stages = require "Town/stages"
local text = require "Common/text"
local window = require "Common/window"

local card = this.Owner:Child("Card")
local places = { Map_Quay = card:Child("Quay"), Map_Breakwater = card:Child("Breakwater") }

-- The object of each stage's lamp.
local lamps = {}
local count = {}
for number = 1, stages.count do
  local place = stages.Place(number)
  count[place] = (count[place] or 0) + 1
  lamps[number] = places[place]:Child(count[place])
end

local won

local function touch(number)
  local lock = stages.Lock(won, number)
  if lock then
    window.Hint(text("Map_Locked", text("stages_" .. lock .. "_name")))
  else
    window.Open("Stage", number, stages.IsWon(won, number))
  end
end

-- A tap on a place chooses its next stage.
local function touchPlace(name)
  local meant
  for number = 1, stages.count do
    if stages.Place(number) == name and (not meant or stages.IsWon(won, meant)) then
      meant = number
    end
  end
  touch(meant)
end

local function show(reply)
  won = reply
  local lit = {}
  for number, lamp in ipairs(lamps) do
    local isWon, isLocked = stages.IsWon(won, number), stages.Lock(won, number) ~= nil
    lamp:Get(CS.SpriteWidget).spriteName = isWon and "lamp-full" or isLocked and "lamp-dark" or "lamp-next"
    lamp:Get(CS.SpriteWidget).alpha = isLocked and 0.45 or 1
    -- The next lamp to light pulses.
    lamp:Get(CS.TweenScale).Enabled = not isWon and not isLocked
    if not isWon and not isLocked then
      CS.EventCamera.selectedObject = lamp
    end
    window.Write(lamp:Child("Number/Text"), number)
    local place = stages.Place(number)
    lit[place] = (lit[place] or 0) + (isWon and 1 or 0)
  end
  for name, place in pairs(places) do
    window.Write(place:Child("Lit"), text("Map_Lit", lit[name], count[name]))
  end
end

function SetupWindow()
  window.Closes(this.Owner)
  for number, lamp in ipairs(lamps) do
    window.Press(lamp, function() touch(number) end)
  end
  for name, place in pairs(places) do
    window.Press(place:Child("Look"), function() touchPlace(name) end)
  end
  window.Press(card:Child("Breakwater/View/Cartoon"), function() cartoon.Show(cartoon.FirstEvening) end)
end

function InitWindow()
  window.Write(card:Child("Breakwater/View/Cartoon/Text"), text("cartoons_" .. cartoon.FirstEvening .. "_name"))
  show(this:GetData(stages.records))
  this:BindRemote(this:GameRequest(stages.records), show, true)
end
