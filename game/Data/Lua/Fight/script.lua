-- What a fight asks is answered by Fight/round.lua, or with the pad by Fight/pad.lua.
local guard = require "Fight/guard"
local steps = require "Fight/steps"

local set = this:GetData "FightInitInfo"
steps.Try(function() CS.LuaManager.Instance:DoAsset(set and set.pad and "Fight/pad" or "Fight/round", _ENV) end)

local init = InitGameLogic
InitGameLogic = guard(function()
  local stage = CS.LoaderStage.g_RootStage
  assert(stage and not stage:IsNull(), "there is no stage to stand on")
  init()
end)
LoadGameEnd = guard(LoadGameEnd)

-- Whoever was in the fight is forgotten as it is left. Their pictures would stay until the next one.
function SetWebSocketState(isOpen)
  if not isOpen then
    steps.Begin()
    require("Fight/debts").Owe({}, {})
    require("Fight/cast").Forget()
  end
end
