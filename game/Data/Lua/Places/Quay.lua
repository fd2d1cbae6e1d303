-- The quay, which the player can drag aside. Each layer has its own speed, a picture that repeats at its edges, and an
-- object with everything that moves in it: { speed, picture, object }.

local layers = {
  { 0.2, "Sky", "SkyMoves" }, { 0.35, "Far", "FarMoves" }, { 0.7, "Town", "TownMoves" },
  { 1, "Ground", "Glows" }, { 1, "Ground", "GroundMoves" }, { 1.3, "Near/Front", "Near/Leaves" },
}
local width = 2560

-- The speeds at which it follows a finger, glides back after a drag, and comes to rest when a player arrives.
local following, returning, arriving = 12, 4, 1.5

local quay = this.Owner
local people = quay:Child("People")
local middle = 0
local pan, goal = 0, 0
local speed = following
local isHidden = false

local function show()
  for _, layer in ipairs(layers) do
    local at = pan * layer[1] - middle
    quay:Child(layer[2]):Get(CS.TextureWidget).uvRect = CS.Vector4(-at / width, 0, 1, 1)
    quay:Child(layer[3]).Transform.LocalPosition = CS.Vector3(at, 0, 0)
  end
  people.Transform.LocalPosition = CS.Vector3(pan - middle, 0, 0)
end

-- Shows another part of the quay in the middle.
function LookAt(x)
  middle = x
  show()
end

-- Stops drawing the quay while something covers it. It can still be dragged.
function Cover(isCovered)
  if isHidden == isCovered then
    return
  end
  isHidden = isCovered
  for _, layer in pairs(quay.Children) do
    layer.Active = not isCovered
  end
end

-- From now on the quay glides back after a drag.
function Return()
  CS.EventListener.Get(quay).onDragEnd = function() goal, speed = 0, returning end
end

function IsAside()
  return math.abs(pan) > 0.2
end

-- Glides a little, to show that it can be dragged.
function Arrive()
  pan, goal, speed = 110, 0, arriving
  show()
end

function Create()
  show()
  CS.EventListener.Get(quay).onDrag = function(_, movement)
    local limit = (width - CS.UIBaseProcess.DesignHeight * CS.UIBaseProcess.AdaptedAspect) / 2
    goal = math.max(-limit, math.min(limit, goal + movement.X))
    speed = following
  end
end

function Frame(delta)
  if math.abs(goal - pan) > 0.2 then
    pan = pan + (goal - pan) * math.min(1, delta * speed)
    show()
  end
end
