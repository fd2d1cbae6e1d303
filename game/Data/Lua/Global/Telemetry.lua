-- Records which buttons players click and which windows they open. At the next visit the records are sent to the
-- operators of the game, if the feature is switched on and the servers ask for those of this player. Somebody else may be signed in by
-- then, and their folder gets the records: each line names the player who did it.

local arrival = require "Town/arrival"

-- How often, in seconds, the records are written to the disk. What comes after the last time is written at the end of the visit.
local interval = 10

-- The names in "AccountSwitch" of features that servers can switch, by the TempEntranceSwitchType that servers use.
local features = { [101] = "Share", [301] = "UILogReport" }
local forceIPv4 = 203 -- this one is stored at a path of its own

local function write()
  CS.UILogDataReporter.Instance:WriteLog()
  this:DelayInvokeInSeconds(interval, write)
end

function Disable()
  CS.UILogDataReporter.Instance:WriteLog()
end

-- Players don't notice these requests, so they aren't told if one fails, and the game goes on.
local function ask(path, use)
  this:GameRequest(path):SyncInput(false):ResetGameWhenFailed(false):Get(use, function() return true end)
end

arrival(this, function()
  local player = this:GetData("accountCache").openId
  this:SetData("playerId", player)
  CS.UILogDataReporter.Instance:RecordPlayerId(player)
  this:Bind("zvk/baseinfo", function(info) CS.UILogDataReporter.Instance:RecordPlayerLevel(info and info.level or 0) end, true)
  ask("zvk/temp-entrance-switch", function(reply)
    local switches = {}
    for _, switch in ipairs(reply.switchInfo) do
      if switch.type == forceIPv4 then
        this:SetData("AccountSwitchForceIPV4", switch.switch == 1)
      end
      if features[switch.type] then
        switches[features[switch.type]] = switch.switch == 1
      end
    end
    this:SetData("AccountSwitch", switches)
    ask("zvk/player-behavior-switch", function(asked)
      this:SetData("zvk/player-behavior-switch", asked)
      CS.UILogDataReporter.Instance:SendRecordButtonClickInfo()
    end)
    write()
  end)
end)
