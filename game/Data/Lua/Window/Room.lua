-- The keeper's room. "Arrange" brings up the tray; then pieces are dragged, turned and put away until they are saved.

local window = require "Common/window"
local text = require "Common/text"
local tables = require "Common/tables"
local furniture = require "Town/furniture"

local level, kind, slots = 1, 7, 9
local trayTop = -322

local drawn = this.Owner:Child "Place/Drawn"
local tray = this.Owner:Child "Below/Tray"
local buttons = this.Owner:Child "Hand"
local floor = drawn:Child "Floor"
local room = furniture.on(floor)

local arranging = false
local changed = false
local page = 0

-- The piece that was touched last, and where it may go back to: nowhere when it has just come out of the tray.
local hand, home
-- While a finger holds it: from the finger to the piece.
local grip
-- Where it is held, when the keys do it.
local steered

-- The tiles that lie in the way of each key.
local ways = { [CS.Key.Up] = { 0, 1 }, [CS.Key.Right] = { 1, 0 }, [CS.Key.Down] = { 0, -1 }, [CS.Key.Left] = { -1, 0 } }

local function Sound(name, count)
  CS.SoundManager.Instance:PlaySound("Sound/furniture-" .. name .. (count and "-" .. math.random(count) or ""))
end

local function Pointer()
  return steered or floor.Transform:ToLocal(CS.EventCamera.pointerPosition)
end

-- What the keeper owns and has not put into the room, with the piece that has just been taken from there.
local function Waiting()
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

local function ShowTray()
  local waiting = Waiting()
  page = math.max(0, math.min(page, (#waiting - 1) // slots))
  local list = tray:Child "Slots"
  for i = 1, slots do
    local slot, thing = list.Children[i - 1], waiting[page * slots + i]
    slot.Active = thing ~= nil
    if thing then
      slot:Get(CS.EventListener).parameter = thing.left > 0 and thing.id or nil
      slot:Get(CS.SpriteWidget).spriteName = thing.isInHand and "room/slot-on" or "room/slot"
      local picture = slot:Child "Picture"
      window.draw(picture, thing.icon, 134)
      picture:Get(CS.SpriteWidget).alpha = thing.left > 0 and 1 or 0.45
      slot:Child("Count").Active = thing.left > 1
      window.write(slot:Child "Count/Text", thing.left)
    end
  end
  tray:Child("None").Active = #waiting == 0
  tray:Child("Earlier").Active = page > 0
  tray:Child("Later").Active = (page + 1) * slots < #waiting
end

local function Turn(by)
  page = page + by
  ShowTray()
end

-- The tiles below the piece in hand, free or taken. False when it can't stand on all of them.
local function ShowTiles(x, y)
  local place, count, fits = floor:Child "Tiles", 0, true
  if hand then
    local size = hand.box.bound
    for i = x, x + size.X - 1 do
      for j = y, y + size.Y - 1 do
        local tile = count < #place.Children and place.Children[count] or window.add("Window/Room/Tile", place)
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

-- In a row below the piece, but never under the tray.
local function ShowButtons()
  buttons.Active = hand ~= nil and grip == nil
  if not buttons.Active then
    return
  end
  local at, size = hand.box.isoPosition, hand.box.bound
  local middle, low = room:At(at.X + size.X / 2, at.Y + size.Y / 2), room:At(at.X + size.X, at.Y)
  local place = this.Owner.Transform:ToLocal(floor.Transform:ToWorld(CS.Vector3(middle.X, low.Y, 0)))
  buttons.Transform.LocalPosition = CS.Vector3(place.X, math.max(place.Y - 56, trayTop + 60), 0)
end

local function LetGo()
  hand, home, grip, steered = nil, nil, nil, nil
  ShowTiles()
  ShowButtons()
  ShowTray()
end

local function Take(piece, cameFrom)
  hand, home = piece, cameFrom
  room:Survey(piece)
end

-- Follows the finger; the tiles show where it would stand.
local function Move()
  local at = Pointer() + grip
  local x, y = room:Nearest(hand, at)
  hand.box.isoPosition = CS.Vector3(x, y, 0)
  room:Sort()
  hand.goal = at
  room.moving[hand] = true
  return ShowTiles(x, y), x, y
end

local function Hold(piece, cameFrom, from)
  Take(piece, cameFrom)
  grip = from
  room:Lift(piece, true)
  Sound("lift", 3)
  Move()
  ShowButtons()
end

-- Rolls away from both edges that can be seen.
local function RaiseDust(x, y, size)
  local dust = floor:Child "Dust"
  dust.Active = true
  for name, place in pairs { Left = room:At(x + size.X / 2, y), Right = room:At(x + size.X, y + size.Y / 2) } do
    local puff = dust:Child(name)
    puff.Transform.LocalPosition = place - CS.Vector3(0, 6, 0)
    for _, tween in pairs { puff:Get(CS.TweenAlpha), puff:Get(CS.TweenScale) } do
      tween:ResetToBeginning()
      tween:PlayForward()
    end
  end
end

local function Land(x, y)
  room:Lift(hand, false)
  room:Stand(hand, x, y)
  RaiseDust(x, y, hand.box.bound)
  Sound("set", 3)
  changed = changed or not home or home.x ~= x or home.y ~= y
  room:MakeWay()
  room:Survey(hand)
end

local function PutAway()
  local piece = hand
  changed = changed or home ~= nil
  LetGo()
  room:Remove(piece)
  Sound "away"
  ShowTray()
end

local function Refuse(reason)
  room:Shake(hand)
  Sound "blocked"
  window.hint(text(reason))
end

-- Where it was lifted, there it lands again, unless the new place is free.
local function Drop()
  if not grip then
    return
  end
  local fits, x, y = Move()
  local isBelow = not steered and this.Owner.Transform:ToLocal(CS.EventCamera.pointerPosition).Y < trayTop
  grip, steered = nil, nil
  if isBelow then
    return PutAway()
  elseif fits then
    Land(x, y)
  elseif home then
    Refuse "Room_InTheWay"
    hand.box.flip = home.flip
    room:Lift(hand, false)
    room:Stand(hand, home.x, home.y)
    x, y = home.x, home.y
  else
    window.hint(text "Room_InTheWay")
    return PutAway()
  end
  home = home and { x = x, y = y, flip = hand.box.flip }
  ShowTiles(x, y)
  ShowButtons()
  ShowTray()
end

local function HomeOf(piece)
  local at = piece.box.isoPosition
  return { x = math.floor(at.X), y = math.floor(at.Y), flip = piece.box.flip }
end

-- Enter lifts a piece and sets it down, the arrows carry it, and Back returns it.
local function Steer(piece, key)
  local at, way = HomeOf(piece), ways[key]
  if key == CS.Key.Enter or key == CS.Key.Space then
    if grip then
      Drop()
    else
      steered = room:At(at.x, at.y)
      Hold(piece, at, CS.Vector3.Zero)
    end
  elseif steered and way then
    steered = room:At(room:Nearest(piece, room:At(at.x + way[1], at.y + way[2])))
    Move()
  elseif steered and key == CS.Key.Escape then
    steered = room:At(home.x, home.y)
    Drop()
  else
    return
  end
  CS.EventCamera.Use(key)
end

-- Wherever a finger comes down, it finds the piece that it means.
local function Listen(place)
  local listener = CS.EventListener.Get(place)
  listener.onPress = function(_, down)
    Drop()
    if not down then
      return
    end
    local piece = arranging and room:Find(Pointer())
    if piece then
      Hold(piece, HomeOf(piece), piece.place.Transform.LocalPosition - Pointer())
    elseif hand then
      LetGo()
    end
  end
  listener.onDrag = function() if grip then Move() end end
  return listener
end

-- Lets the keys get to a piece, in the middle of its tiles.
local function Reach(piece)
  local place, size = piece.place, piece.box.bound
  local area = place:Get(CS.BoxCollider2D) or place:Add(CS.BoxCollider2D)
  local middle, least = room:At(size.X / 2, size.Y / 2), math.min(size.X, size.Y)
  area.offset, area.size, area.Enabled = CS.Vector2(middle.X, middle.Y), CS.Vector2(32 * least, 16 * least), arranging
  local listener = Listen(place)
  listener.onClick = function() end
  listener.onKey = function(_, key) Steer(piece, key) end
  listener.onSelect = function(_, on)
    if steered and not on then
      Drop()
    end
  end
end

local function Bring(id)
  local piece = room:Bring(id)
  Reach(piece)
  return piece
end

-- A touch that is no drag: the room itself finds a place for it.
local function Place(id)
  local piece = Bring(id)
  Take(piece, nil)
  local x, y = room:FindRoom(piece)
  if not x then
    window.hint(text "Room_NoSpace")
    return PutAway()
  end
  room:Put(piece, x, y)
  Land(x, y)
  ShowTiles(x, y)
  ShowButtons()
  ShowTray()
end

-- Mirrored, its sides change places; at a wall it moves in as far as it must.
local function TurnPiece()
  local at = HomeOf(hand)
  hand.box.flip = not at.flip
  local x, y = room:Nearest(hand, room:At(at.x, at.y))
  if not room:Fits(hand, x, y) then
    hand.box.flip = at.flip
    return Refuse "Room_InTheWay"
  end
  Sound("turn", 3)
  room:Put(hand, x, y)
  changed = true
  home = home and HomeOf(hand)
  ShowTiles(x, y)
  ShowButtons()
end

local function Arrange(on)
  arranging = on
  LetGo()
  for _, piece in ipairs(room.pieces) do
    Reach(piece)
  end
  window.write(this.Owner:Child "Right/Save/Text", text(on and "Button_Save" or "Button_Arrange"))
  tray:Get(CS.TweenPosition):Play(on)
  drawn:Child("Grid"):Get(CS.TweenAlpha):Play(on)
end

local function Send(f)
  this:GameRequest("zvk/dorm-arrangement"):Post({ __prototype = "ApiDormArrangement", arrangement = { room:Write(level) } }, f, nil)
end

-- What is still in the air lands first.
local function Save()
  Drop()
  Send(function()
    changed = false
    CS.DataBindingManager.Instance:HandleRemoteChanged("zvk/dorm", false)
    window.hint(text "Room_Saved")
    Arrange(false)
  end)
end

-- Whoever closes the game itself finds the room as it was then.
local function MayClose()
  Drop()
  if changed then
    Send(function() CS.Application.Quit() end)
  end
  return not changed
end

local function Show()
  local dorm, items = this:GetData "zvk/dorm", this:GetData "zvk/item"
  if arranging or not dorm or not items then
    return ShowTray()
  end
  local owned = {}
  for _, item in ipairs(items) do
    owned[item.id] = item.count
  end
  for _, detail in ipairs(dorm.dormInfo.floorDetail) do
    if detail.floorLevel == level then
      room:Read(detail.floorArrangement, owned)
    end
  end
end

local function Leave()
  if not changed then
    return window.close "Room"
  end
  this:BroadcastGameEvent("ShowMessageYesNo", text "Ask_LeaveRoom", function(answer)
    if answer == "YES" then
      window.close "Room"
    end
  end)
end

-- A piece can be dragged out of its slot, or touched. A slot whose last piece is in hand has nothing to give.
local function Serve(slot)
  local listener = CS.EventListener.Get(slot)
  listener.onClick = function()
    if listener.parameter then
      Place(listener.parameter)
    end
  end
  listener.onDragStart = function()
    if not listener.parameter then
      return
    end
    local piece = Bring(listener.parameter)
    local size = piece.box.bound
    piece.goal = Pointer()
    piece.place.Transform.LocalPosition = piece.goal
    Hold(piece, nil, CS.Vector3.Zero - room:At(size.X / 2, size.Y / 2))
    ShowTray()
  end
  listener.onDrag = function() if grip then Move() end end
  listener.onDragEnd = Drop
end

function SetupWindow()
  room:Invite("Window/Room/Mira", 6, 2)
  CS.UIWindowManager.Instance:AdjustWidgetDepth(this.Owner)
  for i = 0, slots - 1 do
    local slot = window.add("Window/Room/Slot", tray:Child "Slots")
    slot.Transform.LocalPosition = CS.Vector3(i * 186.5, 0, 0)
    Serve(slot)
  end

  Listen(this.Owner:Child "Touch")

  window.pressOrBack(this.Owner:Child "Left/Back", Leave)
  window.press(this.Owner:Child "Right/Save", function()
    if arranging then
      Save()
    else
      Arrange(true)
    end
  end)
  window.press(buttons:Child "PutAway", PutAway, "empty")
  window.press(buttons:Child "Turn", TurnPiece, "empty")
  window.press(buttons:Child "Done", LetGo)
  window.press(tray:Child "Earlier", function() Turn(-1) end)
  window.press(tray:Child "Later", function() Turn(1) end)
end

function InitWindow()
  changed, page = false, 0
  Arrange(false)
  CS.Application.MayClose = MayClose
  this:BindRemote(this:GameRequest "zvk/item", Show)
  this:BindRemote(this:GameRequest "zvk/dorm", Show, true)
end

function UninitWindow()
  CS.Application.MayClose = nil
end

function UpdateWindow(seconds)
  room:Update(seconds)
end
