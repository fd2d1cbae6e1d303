-- Records which buttons players click and which windows they open. At the next visit the records are sent to the
-- operators of the game, if the feature is switched on and the servers ask for those of this player.

local arrival = require "Town/arrival"

-- How often, in seconds, the records are written to the disk.
local interval = 10

-- The names in "AccountSwitch" of features that servers can switch, by the TempEntranceSwitchType that servers use.
local features = { [101] = "Share", [301] = "UILogReport" }
local forceIPv4 = 203 -- this one is stored at a path of its own

local function write()
  CS.UILogDataReporter.Instance:WriteLog()
  this:DelayInvokeInSeconds(interval, write)
end

arrival(this, function(info)
  local player = this:GetData("accountCache").openId
  this:SetData("playerId", player)
  CS.UILogDataReporter.Instance:RecordPlayerId(player)
  CS.UILogDataReporter.Instance:RecordPlayerLevel(info.level)

  this:GameRequest("zvk/temp-entrance-switch"):SyncInput(false):Get(function(reply)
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
    this:BindRemote(this:GameRequest("zvk/player-behavior-switch"):SyncInput(false), function(asked)
      if asked then
        CS.UILogDataReporter.Instance:SendRecordButtonClickInfo()
      end
    end, true)
    write()
  end, nil)
end)
