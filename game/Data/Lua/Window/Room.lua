-- The player's room. The button "Arrange" opens the tray with furniture; then pieces can be dragged, turned
-- and put away until the room is saved.

local window = require "Common/window"
local sound = require "Common/sound"
local text = require "Common/text"
local tables = require "Common/tables"
local furniture = require "Town/furniture"

local level, kind, slots = 1, 7, 9
local trayTop = -322

local drawn = this.Owner:Child "Place/Drawn"
local tray = this.Owner:Child "Below/Tray"
local buttons = this.Owner:Child "Hand"
local floor = drawn:Child "Floor"
local room = furniture.On(floor)

local arranging = false
local changed = false
local page = 0

-- The piece that was touched last, and where it stood before: nil if it has just come out of the tray.
local hand, home
-- While a finger holds the piece: the offset from the finger to the piece.
local gripOffset
-- The position of the piece while it is moved with the keys.
local keyPosition

-- The direction of each arrow key, in tiles.
local directions = { [CS.Key.Up] = { 0, 1 }, [CS.Key.Right] = { 1, 0 }, [CS.Key.Down] = { 0, -1 }, [CS.Key.Left] = { -1, 0 } }

local function pointer()
  return keyPosition or floor.Transform:ToLocal(CS.EventCamera.pointerPosition)
end

-- Returns the furniture that the player owns and hasn't put into the room, and the piece that was just taken from there.
local function listWaiting()
  local placed, waiting = {}, {}
  for _, piece in ipairs(room.pieces) do
    placed[piece.id] = (placed[piece.id] or 0) + 1
  end
  for _, item in ipairs(this:GetData "zvk/item" or {}) do
    local row = tables.ItemInfo[item.id]
    local left = item.count - (placed[item.id] or 0)
    local isInHand = hand and not home and hand.id == item.id
    if row and row.type == kind and (left > 0 or isInHand) then
      table.insert(waiting, { id = item.id, icon = row.icon, left = left, isInHand = isInHand })
    end
  end
  table.sort(waiting, function(a, b) return a.id < b.id end)
  return waiting
end

local function showTray()
  local waiting = listWaiting()
  page = math.max(0, math.min(page, (#waiting - 1) // slots))
  local list = tray:Child "Slots"
  for i = 1, slots do
    local slot, thing = list.Children[i - 1], waiting[page * slots + i]
    slot.Active = thing ~= nil
    if thing then
      slot:Get(CS.EventListener).parameter = thing.left > 0 and thing.id or nil
      slot:Get(CS.SpriteWidget).spriteName = thing.isInHand and "room/slot-on" or "room/slot"
      local picture = slot:Child "Picture"
      window.Draw(picture, thing.icon, 134)
      picture:Get(CS.SpriteWidget).alpha = thing.left > 0 and 1 or 0.45
      slot:Child("Count").Active = thing.left > 1
      window.Write(slot:Child "Count/Text", thing.left)
    end
  end
  tray:Child("None").Active = #waiting == 0
  tray:Child("Earlier").Active = page > 0
  tray:Child("Later").Active = (page + 1) * slots < #waiting
end

local function turn(by)
  page = page + by
  showTray()
end

-- Shows the tiles below the held piece, free or taken. Returns false if it can't stand on all of them.
local function showTiles(x, y)
  local place, count, fits = floor:Child "Tiles", 0, true
  if hand then
    local size = hand.box.bound
    for i = x, x + size.X - 1 do
      for j = y, y + size.Y - 1 do
        local tile = count < #place.Children and place.Children[count] or window.Add("Window/Room/Tile", place)
        local isFree = room:IsFree(hand, math.floor(i), math.floor(j))
        tile.Active = true
        tile.Transform.LocalPosition = room:At(i + 0.5, j + 0.5)
        tile:Get(CS.SpriteWidget).spriteName = isFree and "tile-free" or "tile-taken"
        fits, count = fits and isFree, count + 1
      end
    end
  end
  for i = count, #place.Children - 1 do
    place.Children[i].Active = false
  end
  return fits
end

-- Shows the buttons for the touched piece in a row below it, but never behind the tray.
local function showButtons()
  buttons.Active = hand ~= nil and gripOffset == nil
  if not buttons.Active then
    return
  end
  local at, size = hand.box.isoPosition, hand.box.bound
  local middle, low = room:At(at.X + size.X / 2, at.Y + size.Y / 2), room:At(at.X + size.X, at.Y)
  local place = this.Owner.Transform:ToLocal(floor.Transform:ToWorld(CS.Vector3(middle.X, low.Y, 0)))
  buttons.Transform.LocalPosition = CS.Vector3(place.X, math.max(place.Y - 56, trayTop + 60), 0)
end

local function letGo()
  hand, home, gripOffset, keyPosition = nil, nil, nil, nil
  showTiles()
  showButtons()
  showTray()
end

local function take(piece, cameFrom)
  hand, home = piece, cameFrom
  room:Survey(piece)
end

-- Moves the held piece with the finger, and shows the tiles on which it would stand.
local function move()
  local at = pointer() + gripOffset
  local x, y = room:Nearest(hand, at)
  hand.box.isoPosition = CS.Vector3(x, y, 0)
  room:Sort()
  hand.goal = at
  room.moving[hand] = true
  return showTiles(x, y), x, y
end

local function hold(piece, cameFrom, from)
  take(piece, cameFrom)
  gripOffset = from
  room:Lift(piece, true)
  sound "furniture-lift"
  move()
  showButtons()
end

-- Lets dust roll away from the two visible edges of the piece.
local function raiseDust(x, y, size)
  local dust = floor:Child "Dust"
  dust.Active = true
  for name, place in pairs { Left = room:At(x + size.X / 2, y), Right = room:At(x + size.X, y + size.Y / 2) } do
    local puff = dust:Child(name)
    puff.Transform.LocalPosition = place - CS.Vector3(0, 6, 0)
    puff:Get(CS.TweenAlpha):Begin()
    puff:Get(CS.TweenScale):Begin()
  end
end

local function land(x, y)
  room:Lift(hand, false)
  room:Stand(hand, x, y)
  raiseDust(x, y, hand.box.bound)
  sound "furniture-set"
  changed = changed or not home or home.x ~= x or home.y ~= y
  room:MakeWay()
  room:Survey(hand)
end

local function putAway()
  local piece = hand
  changed = changed or home ~= nil
  letGo()
  room:Remove(piece)
  sound "furniture-away"
  showTray()
end

local function refuse(reason)
  room:Shake(hand)
  sound "furniture-blocked"
  window.Hint(text(reason))
end

-- Sets the held piece down. If the tiles are taken, it goes back to where it was lifted.
local function drop()
  if not gripOffset then
    return
  end
  local fits, x, y = move()
  local isBelow = not keyPosition and this.Owner.Transform:ToLocal(CS.EventCamera.pointerPosition).Y < trayTop
  gripOffset, keyPosition = nil, nil
  if isBelow then
    return putAway()
  elseif fits then
    land(x, y)
  elseif home then
    refuse "Room_InTheWay"
    hand.box.flip = home.flip
    room:Lift(hand, false)
    room:Stand(hand, home.x, home.y)
    x, y = home.x, home.y
  else
    window.Hint(text "Room_InTheWay")
    return putAway()
  end
  home = home and { x = x, y = y, flip = hand.box.flip }
  showTiles(x, y)
  showButtons()
  showTray()
end

local function homeOf(piece)
  local at = piece.box.isoPosition
  return { x = math.floor(at.X), y = math.floor(at.Y), flip = piece.box.flip }
end

-- Moves a piece with the keys: Enter lifts it and sets it down, arrows move it, Back returns it.
local function steer(piece, key)
  local at, direction = homeOf(piece), directions[key]
  if key == CS.Key.Enter or key == CS.Key.Space then
    if gripOffset then
      drop()
    else
      keyPosition = room:At(at.x, at.y)
      hold(piece, at, CS.Vector3.Zero)
    end
  elseif keyPosition and direction then
    keyPosition = room:At(room:Nearest(piece, room:At(at.x + direction[1], at.y + direction[2])))
    move()
  elseif keyPosition and key == CS.Key.Escape then
    keyPosition = room:At(home.x, home.y)
    drop()
  else
    return
  end
  CS.EventCamera.Use(key)
end

-- Listens to touches on an object. A touch lifts the piece whose picture is at that point.
local function listen(place)
  local listener = CS.EventListener.Get(place)
  listener.onPress = function(_, down)
    drop()
    if not down then
      return
    end
    local piece = arranging and room:Find(pointer())
    if piece then
      hold(piece, homeOf(piece), piece.place.Transform.LocalPosition - pointer())
    elseif hand then
      letGo()
    end
  end
  listener.onDrag = function() if gripOffset then move() end end
  return listener
end

-- Lets the keyboard reach a piece, by a collider in the middle of its tiles.
local function reach(piece)
  local place, size = piece.place, piece.box.bound
  local area = place:Get(CS.BoxCollider2D) or place:Add(CS.BoxCollider2D)
  local middle, least = room:At(size.X / 2, size.Y / 2), math.min(size.X, size.Y)
  area.offset, area.size, area.Enabled = CS.Vector2(middle.X, middle.Y), CS.Vector2(32 * least, 16 * least), arranging
  local listener = listen(place)
  listener.onClick = function() end
  listener.onKey = function(_, key) steer(piece, key) end
  listener.onSelect = function(_, on)
    if keyPosition and not on then
      drop()
    end
  end
end

local function bring(id)
  local piece = room:Bring(id)
  reach(piece)
  return piece
end

-- A slot was tapped, not dragged: the piece goes to a free place of the room.
local function placeAnywhere(id)
  local piece = bring(id)
  take(piece, nil)
  local x, y = room:FindRoom(piece)
  if not x then
    window.Hint(text "Room_NoSpace")
    return putAway()
  end
  room:Put(piece, x, y)
  land(x, y)
  showTiles(x, y)
  showButtons()
  showTray()
end

-- Mirrors the touched piece. That swaps its sides, so at a wall it moves in as far as it has to.
local function turnPiece()
  local at = homeOf(hand)
  hand.box.flip = not at.flip
  local x, y = room:Nearest(hand, room:At(at.x, at.y))
  if not room:Fits(hand, x, y) then
    hand.box.flip = at.flip
    return refuse "Room_InTheWay"
  end
  sound "furniture-turn"
  room:Put(hand, x, y)
  changed = true
  home = home and homeOf(hand)
  showTiles(x, y)
  showButtons()
end

local function arrange(on)
  arranging = on
  letGo()
  for _, piece in ipairs(room.pieces) do
    reach(piece)
  end
  window.Write(this.Owner:Child "Right/Save/Text", text(on and "Button_Save" or "Button_Arrange"))
  tray:Get(CS.TweenPosition):Play(on)
  drawn:Child("Grid"):Get(CS.TweenAlpha):Play(on)
end

local resource = "zvk/dorm-arrangement"
local function send(saved)
  local arrangement = room:Write(level)
  this:GameRequest(resource):ResetGameWhenFailed(false):Post({ __prototype = "ApiDormArrangement", arrangement = { arrangement } }, function()
    -- The next visit begins with this. The server's own copy could come too late on a slow line, and the old room would be saved again.
    this:SetData("zvk/dorm", { dormInfo = { floorDetail = { { floorLevel = level, floorArrangement = arrangement } } } })
    saved()
  end, nil)
end

-- When the player closes the game, unsaved changes are saved first. If that fails, the game stays open this once.
local function mayClose()
  drop()
  if changed then
    send(function() CS.Application.Quit() end)
  end
  return not changed
end

-- Saves the room. A piece that is still held is set down first. If the server doesn't answer, the player can try again.
local function save()
  drop()
  send(function()
    changed = false
    CS.Application.MayClose = mayClose
    window.Hint(text "Room_Saved")
    arrange(false)
  end)
end

-- Until the furniture has arrived, the room looks empty, and would be saved like that.
local function allowArranging(on)
  this.Owner:Child("Right/Save"):Get(CS.ImageButton).isEnabled = on
end

local function show()
  local dorm, items = this:GetData "zvk/dorm", this:GetData "zvk/item"
  if arranging or not dorm or not items then
    return showTray()
  end
  local owned = {}
  for _, item in ipairs(items) do
    owned[item.id] = item.count
  end
  -- A new player has no saved room yet.
  for _, detail in ipairs(dorm.dormInfo and dorm.dormInfo.floorDetail or {}) do
    if detail.floorLevel == level then
      room:Read(detail.floorArrangement, owned)
    end
  end
  allowArranging(true)
end

-- Lets a piece be dragged out of its slot, or tapped. An empty slot does nothing.
local function serve(slot)
  local listener = CS.EventListener.Get(slot)
  listener.onClick = function()
    if listener.parameter then
      placeAnywhere(listener.parameter)
    end
  end
  listener.onDragStart = function()
    if not listener.parameter then
      return
    end
    local piece = bring(listener.parameter)
    local size = piece.box.bound
    piece.goal = pointer()
    piece.place.Transform.LocalPosition = piece.goal
    hold(piece, nil, CS.Vector3.Zero - room:At(size.X / 2, size.Y / 2))
    showTray()
  end
  listener.onDrag = function() if gripOffset then move() end end
  listener.onDragEnd = drop
end

function SetupWindow()
  room:Invite("Window/Room/Mira", 6, 2)
  CS.UIWindowManager.Instance:AdjustWidgetDepth(this.Owner)
  for i = 0, slots - 1 do
    local slot = window.Add("Window/Room/Slot", tray:Child "Slots")
    slot.Transform.LocalPosition = CS.Vector3(i * 186.5, 0, 0)
    serve(slot)
  end

  listen(this.Owner:Child "Touch")

  window.PressOrBack(this.Owner:Child "Left/Back", function() window.Leave("Room", changed and text "Ask_LeaveRoom") end)
  window.Press(this.Owner:Child "Right/Save", function()
    if arranging then
      save()
    else
      arrange(true)
    end
  end)
  window.Press(buttons:Child "PutAway", putAway, "empty")
  window.Press(buttons:Child "Turn", turnPiece, "empty")
  window.Press(buttons:Child "Done", letGo)
  window.Press(tray:Child "Earlier", function() turn(-1) end)
  window.Press(tray:Child "Later", function() turn(1) end)
end

function InitWindow()
  changed, page = false, 0
  arrange(false)
  allowArranging(false)
  CS.Application.MayClose = mayClose
  -- The server hasn't answered the request that saves the room.
  this:RegisterGameEvent("NetworkErrorNotResetGame", function(arguments)
    if arguments[0].AbsolutePath:find(resource, 1, true) then
      window.Hint(text "Error_default")
    end
  end)
  this:BindRemote(this:GameRequest "zvk/item", show)
  this:BindRemote(this:GameRequest "zvk/dorm", show, true)
end

function UninitWindow()
  CS.Application.MayClose = nil
end

function UpdateWindow(seconds)
  room:Update(seconds)
end
