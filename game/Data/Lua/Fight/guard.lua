-- Wraps a function without which a fight can't go on. If it fails, the fight is cancelled: nothing is used
-- up, and the player is told back in town.
local stages = require "Town/stages"
local steps = require "Fight/steps"
local text = require "Common/text"

local function goHome()
  stages.Leave()
  CS.FightBase.Instance:LeaveGameLua "SceneCity"
  CS.GameEvent.Instance:Broadcast("ShowMessageOK", text "Fight_Broken")
end

return function(f)
  return function()
    local isWhole = steps.Try(function()
      f()
      return true
    end)
    if not isWhole then
      goHome()
    end
  end
end
