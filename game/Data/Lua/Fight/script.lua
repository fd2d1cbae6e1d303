-- The script that C# calls in a fight. It loads Fight/round.lua, or Fight/pad.lua for a fight
-- with the pad, which define the functions.
local guard = require "Fight/guard"
local steps = require "Fight/steps"

local set = this:GetData "FightInitInfo"
steps.Try(function() CS.LuaManager.Instance:DoAsset(set and set.pad and "Fight/pad" or "Fight/round", _ENV) end)

local init = InitGameLogic
InitGameLogic = guard(function()
  local stage = CS.LoaderStage.g_RootStage
  assert(stage and not stage:IsNull(), "there is no stage to stand on")
  -- The player couldn't do anything without it.
  assert(CS.UIWindowManager.Instance:FindWindow(set and set.pad and "FightMain" or "FightRound"), "the window of the fight can't open")
  init()
end)
LoadGameEnd = guard(LoadGameEnd)

-- Called when the fight is left: forgets its actors. Otherwise their pictures would stay in memory until the next fight.
function SetWebSocketState(isOpen)
  if not isOpen then
    steps.Begin()
    require("Fight/debts").Owe({}, {})
    require("Fight/cast").Forget()
  end
end
