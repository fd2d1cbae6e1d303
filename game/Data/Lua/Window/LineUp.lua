-- The line-up. The player touches a seat or a person and then another one, or drags one to the other, and they change
-- places. Nothing changes in the game before it is saved.

local window = require "Common/window"
local text = require "Common/text"
local numbers = require "Fight/numbers"
local people = require "Town/people"
local send = require "Town/send"
local stages = require "Town/stages"

local resource = "zvk/ActorGroup/1"
local places = { "LineUp_Front", "LineUp_Middle", "LineUp_Back", "LineUp_OnCall" }
local card = this.Owner:Child("Card")

local actors = {}
-- The uid of the person on each seat.
local seats = {}
-- The number of a seat, or a person without a seat.
local chosen
-- What was chosen when the last drag began.
local dragged
-- The uid of the person that each seat showed last.
local seen = {}
local changed = false

local show

local function seatOf(actor)
  for index = 1, #places do
    if seats[index] == actor.uid then
      return index
    end
  end
end

-- Touches a seat or a person. If another one was chosen before, the two change places. A hasty
-- double click doesn't undo the choice.
local function touch(touched)
  local other = chosen
  if touched == other and CS.EventCamera.IsHandOn(card) then
    return
  end
  chosen = nil
  if math.type(other) and math.type(touched) then
    seats[other], seats[touched] = seats[touched], seats[other]
  elseif math.type(other) then
    seats[other] = touched.uid
  elseif math.type(touched) and other then
    seats[touched] = other.uid
  else
    chosen = touched ~= other and touched or nil
  end
  changed = changed or other ~= nil and other ~= touched and not chosen
  show()
end

-- Lets a seat or a person be dragged to another. From one person to another it has only scrolled the list, if that is long.
local function letDrag(place, touched)
  local function scrolls(other)
    return #actors > #places and other.Parent == card:Child("People")
  end
  local listener = CS.EventListener.Get(place)
  listener.onDragStart = function()
    chosen = nil
    touch(touched())
    dragged = chosen
  end
  -- This comes before onDrop.
  listener.onDragEnd = function()
    if scrolls(place) then
      chosen = nil
      show()
    end
  end
  listener.onDrop = function(_, other)
    if not (scrolls(place) and scrolls(other)) then
      chosen = dragged
      touch(touched())
    end
  end
end

local function showSeat(index)
  local seat, actor = card:Child("Seats/Seat" .. index), nil
  for _, other in ipairs(actors) do
    actor = other.uid == seats[index] and other or actor
  end
  local isTaken = actor ~= nil
  for part, shown in pairs { Empty = not isTaken, Who = not isTaken, Figure = isTaken, Name = isTaken, Star = isTaken } do
    seat:Child(part).Active = shown
  end
  seat:Child("Edge"):Get(CS.SpriteWidget).spriteName = index == chosen and "line-up/seat-edge-on" or "line-up/seat-edge"
  seat:Child("Where"):Get(CS.SpriteWidget).width = math.ceil(seat:Child("Where/Text"):Get(CS.Label).printedSize.X) + 44
  if actor then
    window.Write(seat:Child("Name"), people.Name(actor.id))
    window.Write(seat:Child("Star/Level"), actor.level)
    seat:Child("Figure"):Get(CS.ActorUIPreview):ResetActor(actor.id, actor.actorSkin or 0)
    if seen[index] and seen[index] ~= actor.uid then
      seat:Child("Figure"):Get(CS.TweenPosition):Begin()
    end
  end
  seen[index] = actor and actor.uid
end

local function showPerson(place, actor)
  local person, seat = numbers.people[actor.id], seatOf(actor)
  place:Child("Face"):Get(CS.SpriteWidget).spriteName = people.Face(actor.id)
  window.Write(place:Child("Name"), people.Name(actor.id))
  window.Write(place:Child("Level"), actor.level)
  window.Write(place:Child("Health"), person.Hp)
  window.Write(place:Child("Strength"), person.Attack)
  window.Write(place:Child("Where"), seat and text(places[seat]) or "")
  place:Child("Experience"):Get(CS.ProgressBar).value = (actor.curExp or 0) / (100 * actor.level)
  place:Get(CS.SpriteWidget).spriteName = chosen == (seat or actor) and "controls/tile-on" or "controls/list-row"
  letDrag(place, function() return seatOf(actor) or actor end)
end

function show()
  for index = 1, #places do
    showSeat(index)
  end
  window.Fill(card:Child("People"), "Window/LineUp/Person", actors, showPerson, function(actor) touch(seatOf(actor) or actor) end)
end

-- Until the line-up has arrived, its seats look empty, and would be saved like that.
local function allowChanges(on)
  card:Child("Seats").Active = on
  card:Child("Save"):Get(CS.ImageButton).isEnabled = on
end

-- Shows what the server has sent, unless the player has changed something that isn't saved yet.
local function refresh()
  local all = this:GetData "zvk/actor"
  if changed or not all or not this:GetData(resource) then
    return
  end
  actors, seats, chosen = {}, {}, nil
  for _, actor in ipairs(all) do
    -- Another release of the game may have people that this one lacks. They keep their seats, which look empty.
    if people.Face(actor.id) then
      table.insert(actors, actor)
    end
  end
  for _, member in ipairs(stages.Members()) do
    seats[member.index] = member.actorUid
  end
  -- Those without a seat come first: nobody would look for them behind the four that the seats show.
  table.sort(actors, function(a, b) return (seatOf(a) or math.mininteger + a.uid) < (seatOf(b) or math.mininteger + b.uid) end)
  allowChanges(true)
  show()
end

local function save()
  if not changed then
    return window.Hint(text "LineUp_Saved")
  end
  local members = {}
  for index = 1, #places do
    if seats[index] then
      table.insert(members, { index = index, actorUid = seats[index] })
    end
  end
  -- Until the answer, the line-up still counts as changed: the server may just be sending the old one.
  send(resource, "Patch", { __prototype = "ApiActorGroup", members = members }, function()
    changed = false
    CS.UIWindowManager.Instance:SetData(resource, { result = { members = members } })
    window.Hint(text "LineUp_Saved")
  end, function() end, true)
end

function SetupWindow()
  window.Closes(this.Owner, function() return changed and text "Ask_LeaveLineUp" end)
  window.Press(card:Child("Save"), save)
  for index = 1, #places do
    window.Press(card:Child("Seats/Seat" .. index), function() touch(index) end)
    letDrag(card:Child("Seats/Seat" .. index), function() return index end)
  end
end

function InitWindow()
  window.StartAnew(this.Owner)
  changed = false
  allowChanges(false)
  this:BindRemote(this:GameRequest("zvk/actor"), refresh)
  this:BindRemote(this:GameRequest(resource), refresh, true)
end
