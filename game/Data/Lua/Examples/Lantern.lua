-- A lantern on the water: it rises and sinks with the waves. Copy this script to begin a behaviour of your own. The
-- object carries a LuaInjector with this script's path and a LuaHookBehaviour, which calls the functions below: Create,
-- Start, Enable, Frame, LateFrame, FixedStep, Disable, Destroy. All are optional.

local height = 0.4
local seconds = 3

local rest
local passed = 0

function Create()
  rest = this.Transform.LocalPosition
end

function Frame(delta)
  passed = passed + delta
  local wave = math.sin(passed / seconds * 2 * math.pi)
  this.Transform.LocalPosition = rest + CS.Vector3(0, height * wave, 0)
end
