-- The quay can be dragged aside. Its layers go at their own speeds, and each joins itself at the edges.

local speeds = { Sky = 0.2, Far = 0.35, Town = 0.7, Ground = 1, ["Near/Front"] = 1.3 }
local width = 2560

local quay = this.Owner
local people = quay:Child("People")
local middle = 0
local pan, goal = 0, 0

local function Show()
  for name, speed in pairs(speeds) do
    local layer = quay:Child(name):Get(CS.TextureWidget)
    layer.uvRect = CS.Vector4((middle - pan * speed) / width, 0, 1, 1)
  end
  people.Transform.LocalPosition = CS.Vector3(pan - middle, 0, 0)
end

-- Begins with another part of the quay in the middle.
function LookAt(x)
  middle = x
  Show()
end

function Create()
  Show()
  CS.EventListener.Get(quay).onDrag = function(_, way)
    local most = (width - CS.UIBaseProcess.DesignHeight * CS.UIBaseProcess.AdaptedAspect) / 2
    goal = math.max(-most, math.min(most, goal + way.X))
  end
end

function Frame(delta)
  if math.abs(goal - pan) > 0.2 then
    pan = pan + (goal - pan) * math.min(1, delta * 12)
    Show()
  end
end
