-- Furniture on the floor of a room: where each piece stands, which piece is drawn in front, and which tiles are free. x runs to
-- the lower right and y to the upper right. On servers, as in the drawings, y begins at the far corner and runs the other way.
local tables = require "Common/tables"
local window = require "Common/window"

local liftHeight = 16
local liftTime, setTime, shakeTime = 0.12, 0.15, 0.2
local standingDepth, liftedDepth = 2000, 8000

-- How far above and below its cells a piece can be touched.
local touchHeight = 12

local furniture = {}
furniture.__index = furniture

-- Creates the furniture of a floor, an object with an IsometricRoot and an IsometricBoard.
function furniture.On(floor)
  local root = floor:Get(CS.IsometricRoot)
  local self = setmetatable({ floor = floor, root = root, size = root.size, board = floor:Get(CS.IsometricBoard), ground = CS.MovableBoard() }, furniture)
  self.board:Init(root.size)
  self.ground:Init(root.size)
  self:Clear()
  return self
end

function furniture:Clear()
  for _, piece in ipairs(self.pieces or {}) do
    piece.place:Destroy()
  end
  self.pieces, self.moving = {}, {}
  self.root:Init(self.size)
  self.board:Purge()
  if self.guest then
    self.root:AddBox(self.guest.box)
  end
end

-- Returns where the left corner of a tile is drawn.
function furniture:At(x, y)
  return CS.IsometricTools.IsoToCart(self.root.unitSize, CS.Vector3(x, y, 0))
end

-- Creates a piece. It has no tile until Stand or Put gives it one.
function furniture:Bring(id, flip)
  local place = window.Add("Furniture/" .. tables.ItemInfo[id].icon:match "%.(.*)$", self.floor)
  local box, picture = place:Get(CS.IsometricBox), place:Child "Picture"
  box.flip = flip or false
  local piece = {
    id = id, place = place, box = box, picture = picture, widget = picture:Get(CS.SpriteWidget),
    home = picture.Transform.LocalPosition - self:At(0, box.boundRaw.Y), height = 0, goalHeight = 0, shake = 0,
  }
  table.insert(self.pieces, piece)
  box:AddToRoot(self.root)
  self:Dress(piece)
  return piece
end

function furniture:Remove(piece)
  self.root:RemoveBox(piece.box)
  for i, other in ipairs(self.pieces) do
    if other == piece then
      table.remove(self.pieces, i)
    end
  end
  self.moving[piece] = nil
  piece.place:Destroy()
  self:Sort()
end

-- Places the picture relative to the far corner of the piece's tiles, which doesn't move when the piece is mirrored.
function furniture:Dress(piece)
  local far, flip = self:At(0, piece.box.bound.Y), piece.box.flip
  piece.widget.flip = flip and CS.SpriteFlip.X or CS.SpriteFlip.None
  local shake = piece.shake > 0 and 4 * math.sin(piece.shake / shakeTime * 6 * math.pi) or 0
  piece.picture.Transform.LocalPosition = far + CS.Vector3((flip and -piece.home.X or piece.home.X) + shake, piece.home.Y + piece.height, 0)
end

-- Returns the tile nearest to a point of the drawing at which the whole piece is inside the room.
function furniture:Nearest(piece, point)
  local tile, size = CS.IsometricTools.CartToIso(self.root.unitSize, point), piece.box.bound
  local function inside(at, most)
    return math.max(0, math.min(math.floor(at + 0.5), math.floor(most)))
  end
  return inside(tile.X, self.size.X - size.X), inside(tile.Y, self.size.Y - size.Y)
end

-- Adds somebody who lives in the room, on a tile of the floor.
function furniture:Invite(template, x, y)
  local place = window.Add(template, self.floor)
  self.guest = { place = place, box = place:Get(CS.IsometricBox) }
  self.guest.box.isoPosition = CS.Vector3(x, y, 0)
  self.guest.box:AddToRoot(self.root)
  place.Transform.LocalPosition = self:At(x, y)
end

-- Returns the tile of a room nearest to a point for which suits(x, y) is true, or nothing.
local function closest(room, x, y, suits)
  local best, column, row = math.huge, nil, nil
  for i = 0, math.floor(room.X) - 1 do
    for j = 0, math.floor(room.Y) - 1 do
      local far = (i - x) ^ 2 + (j - y) ^ 2
      if far < best and suits(i, j) then
        best, column, row = far, i, j
      end
    end
  end
  return column, row
end

-- Moves the guest, if there is one, to the nearest free tile when a piece was put on theirs.
function furniture:MakeWay()
  self:Survey()
  if not self.guest then
    return
  end
  local at = self.guest.box.isoPosition
  local x, y = closest(self.size, at.X, at.Y, function(i, j) return self.ground:IsMovableAt(i, j, true) end)
  if x and (x ~= at.X or y ~= at.Y) then
    self.guest.box.isoPosition = CS.Vector3(x, y, 0)
    self.guest.goal = self:At(x, y)
    self:Sort()
  end
end

-- Finds the tiles that are taken by other pieces than this one. Rugs take none, and fit anywhere.
-- Call it when a piece is lifted.
function furniture:Survey(piece)
  local others = {}
  for _, other in ipairs(self.pieces) do
    if other ~= piece then
      table.insert(others, other.box)
    end
  end
  self.ground:Recalculate(others)
end

function furniture:IsFree(piece, x, y)
  return piece.box.term == CS.BoxTerm.Carpet or self.ground:IsMovableAt(x, y, false)
end

-- Whether the piece could stand with its left corner on this tile.
function furniture:Fits(piece, left, bottom)
  local size = piece.box.bound
  if left < 0 or bottom < 0 or left + size.X > self.size.X or bottom + size.Y > self.size.Y then
    return false
  end
  for x = left, left + size.X - 1 do
    for y = bottom, bottom + size.Y - 1 do
      if not self:IsFree(piece, math.floor(x), math.floor(y)) then
        return false
      end
    end
  end
  return true
end

-- Returns the free tile nearest to the middle of the room where the piece fits, or nothing.
function furniture:FindRoom(piece)
  local size = piece.box.bound
  return closest(self.size, (self.size.X - size.X) / 2, (self.size.Y - size.Y) / 2, function(left, bottom) return self:Fits(piece, left, bottom) end)
end

-- Gives the piece a tile, to which it glides.
function furniture:Stand(piece, x, y)
  piece.box.isoPosition = CS.Vector3(x, y, 0)
  piece.goal = self:At(x, y)
  self.moving[piece] = true
  self:Sort()
end

-- The same, without gliding.
function furniture:Put(piece, x, y)
  self:Stand(piece, x, y)
  piece.place.Transform.LocalPosition = piece.goal
  self:Dress(piece)
end

function furniture:Lift(piece, up)
  piece.goalHeight = up and liftHeight or 0
  self.moving[piece] = true
end

function furniture:Shake(piece)
  piece.shake = shakeTime
  self.moving[piece] = true
end

-- Updates what is drawn in front of what. If a lifted piece is held where it can't stand, it is drawn in front of all others.
function furniture:Sort()
  local sorted = self.root:SortBox(self.root.borderList, self.root.boxList)
  if sorted and (#sorted == 0 or sorted[#sorted - 1]) then
    self.board:Purge()
    for i = 0, #sorted - 1 do
      local box = sorted[i]
      self.board:AddBox(box)
      box.Owner:Child("Picture"):Get(CS.Widget).depth = box.term == CS.BoxTerm.Carpet and i or standingDepth + i
    end
    return
  end
  for _, piece in ipairs(self.pieces) do
    if piece.goalHeight > 0 then
      piece.widget.depth = liftedDepth
    end
  end
end

-- Returns the piece whose picture is at a point of the drawing, otherwise the rug there. It also looks a little above
-- and below, because the cells of a narrow piece meet only in a corner.
function furniture:Find(point)
  local rug
  for _, aside in ipairs { 0, -touchHeight, touchHeight } do
    local tile = CS.IsometricTools.CartToIso(self.root.unitSize, CS.Vector3(point.X, point.Y + aside, 0))
    local box = self.board:GetBoxByGrid(math.floor(tile.X), math.floor(tile.Y), false)
    for _, piece in ipairs(self.pieces) do
      if piece.box == box then
        if box.term ~= CS.BoxTerm.Carpet then
          return piece
        elseif aside == 0 then
          rug = piece
        end
      end
    end
  end
  return rug
end

-- Moves an object closer to its goal. Returns true when it has arrived.
local function approach(thing, part)
  local at, goal = thing.place.Transform.LocalPosition, thing.goal
  local x, y = goal.X - at.X, goal.Y - at.Y
  local isThere = math.abs(x) + math.abs(y) < 0.2
  thing.place.Transform.LocalPosition = isThere and goal or CS.Vector3(at.X + x * part, at.Y + y * part, 0)
  return isThere
end

function furniture:Update(seconds)
  if self.guest and self.guest.goal and approach(self.guest, math.min(1, seconds * 8)) then
    self.guest.goal = nil
  end
  for piece in pairs(self.moving) do
    local heightLeft = piece.goalHeight - piece.height
    local step = liftHeight * seconds / (heightLeft > 0 and liftTime or setTime)
    piece.height = piece.height + math.max(-step, math.min(step, heightLeft))
    piece.shake = math.max(0, piece.shake - seconds)
    self:Dress(piece)

    if approach(piece, math.min(1, seconds * 25)) and heightLeft == 0 and piece.shake == 0 then
      self.moving[piece] = nil
    end
  end
end

-- Builds a room from the arrangement that the server has saved. Pieces that were sold since are left out, and so are those
-- that only another release of the game has. Pieces that no longer fit wait in the tray, and so do those without a position.
function furniture:Read(arrangement, owned)
  self:Clear()
  for _, kept in ipairs(arrangement and arrangement.furnitures or {}) do
    owned[kept.furnitureId] = (owned[kept.furnitureId] or 0) - 1
    if owned[kept.furnitureId] >= 0 and tables.ItemInfo[kept.furnitureId] and kept.position then
      local piece = self:Bring(kept.furnitureId, kept.flip)
      self:Survey(piece)
      local x, y = kept.position.x, math.floor(self.size.Y - kept.position.y - piece.box.bound.Y)
      if self:Fits(piece, x, y) then
        self:Put(piece, x, y)
      else
        self:Remove(piece)
      end
    end
  end
  self:MakeWay()
end

function furniture:Write(floor)
  local kept = {}
  for _, piece in ipairs(self.pieces) do
    local at = piece.box.isoPosition
    table.insert(kept, {
      furnitureId = piece.id, flip = piece.box.flip,
      position = { x = math.floor(at.X), y = math.floor(self.size.Y - at.Y - piece.box.bound.Y) },
    })
  end
  return { floor = floor, furnitures = kept }
end

return furniture
