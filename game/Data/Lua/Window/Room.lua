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
local room = furniture.On(floor)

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

local function sound(name, count)
  CS.SoundManager.Instance:PlaySound("Sound/furniture-" .. name .. (count and "-" .. math.random(count) or ""))
end

local function pointer()
  return steered or floor.Transform:ToLocal(CS.EventCamera.pointerPosition)
end

-- What the keeper owns and has not put into the room, with the piece that has just been taken from there.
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

-- The tiles below the piece in hand, free or taken. False when it can't stand on all of them.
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

-- In a row below the piece, but never under the tray.
local function showButtons()
  buttons.Active = hand ~= nil and grip == nil
  if not buttons.Active then
    return
  end
  local at, size = hand.box.isoPosition, hand.box.bound
  local middle, low = room:At(at.X + size.X / 2, at.Y + size.Y / 2), room:At(at.X + size.X, at.Y)
  local place = this.Owner.Transform:ToLocal(floor.Transform:ToWorld(CS.Vector3(middle.X, low.Y, 0)))
  buttons.Transform.LocalPosition = CS.Vector3(place.X, math.max(place.Y - 56, trayTop + 60), 0)
end

local function letGo()
  hand, home, grip, steered = nil, nil, nil, nil
  showTiles()
  showButtons()
  showTray()
end

local function take(piece, cameFrom)
  hand, home = piece, cameFrom
  room:Survey(piece)
end

-- Follows the finger; the tiles show where it would stand.
local function move()
  local at = pointer() + grip
  local x, y = room:Nearest(hand, at)
  hand.box.isoPosition = CS.Vector3(x, y, 0)
  room:Sort()
  hand.goal = at
  room.moving[hand] = true
  return showTiles(x, y), x, y
end

local function hold(piece, cameFrom, from)
  take(piece, cameFrom)
  grip = from
  room:Lift(piece, true)
  sound("lift", 3)
  move()
  showButtons()
end

-- Rolls away from both edges that can be seen.
local function raiseDust(x, y, size)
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

local function land(x, y)
  room:Lift(hand, false)
  room:Stand(hand, x, y)
  raiseDust(x, y, hand.box.bound)
  sound("set", 3)
  changed = changed or not home or home.x ~= x or home.y ~= y
  room:MakeWay()
  room:Survey(hand)
end

local function putAway()
  local piece = hand
  changed = changed or home ~= nil
  letGo()
  room:Remove(piece)
  sound "away"
  showTray()
end

local function refuse(reason)
  room:Shake(hand)
  sound "blocked"
  window.Hint(text(reason))
end

-- Where it was lifted, there it lands again, unless the new place is free.
local function drop()
  if not grip then
    return
  end
  local fits, x, y = move()
  local isBelow = not steered and this.Owner.Transform:ToLocal(CS.EventCamera.pointerPosition).Y < trayTop
  grip, steered = nil, nil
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

-- Enter lifts a piece and sets it down, the arrows carry it, and Back returns it.
local function steer(piece, key)
  local at, way = homeOf(piece), ways[key]
  if key == CS.Key.Enter or key == CS.Key.Space then
    if grip then
      drop()
    else
      steered = room:At(at.x, at.y)
      hold(piece, at, CS.Vector3.Zero)
    end
  elseif steered and way then
    steered = room:At(room:Nearest(piece, room:At(at.x + way[1], at.y + way[2])))
    move()
  elseif steered and key == CS.Key.Escape then
    steered = room:At(home.x, home.y)
    drop()
  else
    return
  end
  CS.EventCamera.Use(key)
end

-- Wherever a finger comes down, it finds the piece that it means.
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
  listener.onDrag = function() if grip then move() end end
  return listener
end

-- Lets the keys get to a piece, in the middle of its tiles.
local function reach(piece)
  local place, size = piece.place, piece.box.bound
  local area = place:Get(CS.BoxCollider2D) or place:Add(CS.BoxCollider2D)
  local middle, least = room:At(size.X / 2, size.Y / 2), math.min(size.X, size.Y)
  area.offset, area.size, area.Enabled = CS.Vector2(middle.X, middle.Y), CS.Vector2(32 * least, 16 * least), arranging
  local listener = listen(place)
  listener.onClick = function() end
  listener.onKey = function(_, key) steer(piece, key) end
  listener.onSelect = function(_, on)
    if steered and not on then
      drop()
    end
  end
end

local function bring(id)
  local piece = room:Bring(id)
  reach(piece)
  return piece
end

-- A touch that is no drag: the room itself finds a place for it.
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

-- Mirrored, its sides change places; at a wall it moves in as far as it must.
local function turnPiece()
  local at = homeOf(hand)
  hand.box.flip = not at.flip
  local x, y = room:Nearest(hand, room:At(at.x, at.y))
  if not room:Fits(hand, x, y) then
    hand.box.flip = at.flip
    return refuse "Room_InTheWay"
  end
  sound("turn", 3)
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

local function send(f)
  this:GameRequest("zvk/dorm-arrangement"):Post({ __prototype = "ApiDormArrangement", arrangement = { room:Write(level) } }, f, nil)
end

-- What is still in the air lands first.
local function save()
  drop()
  send(function()
    changed = false
    CS.DataBindingManager.Instance:HandleRemoteChanged("zvk/dorm", false)
    window.Hint(text "Room_Saved")
    arrange(false)
  end)
end

-- Whoever closes the game itself finds the room as it was then.
local function mayClose()
  drop()
  if changed then
    send(function() CS.Application.Quit() end)
  end
  return not changed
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
  for _, detail in ipairs(dorm.dormInfo.floorDetail) do
    if detail.floorLevel == level then
      room:Read(detail.floorArrangement, owned)
    end
  end
end

local function leave()
  if not changed then
    return window.Close "Room"
  end
  this:BroadcastGameEvent("ShowMessageYesNo", text "Ask_LeaveRoom", function(answer)
    if answer == "YES" then
      window.Close "Room"
    end
  end)
end

-- A piece can be dragged out of its slot, or touched. A slot whose last piece is in hand has nothing to give.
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
  listener.onDrag = function() if grip then move() end end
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

  window.PressOrBack(this.Owner:Child "Left/Back", leave)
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
  CS.Application.MayClose = mayClose
  this:BindRemote(this:GameRequest "zvk/item", show)
  this:BindRemote(this:GameRequest "zvk/dorm", show, true)
end

function UninitWindow()
  CS.Application.MayClose = nil
end

function UpdateWindow(seconds)
  room:Update(seconds)
end
