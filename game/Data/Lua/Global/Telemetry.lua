-- What players press and where they go is written down for those who run the game, and sent to them with the next visit: if the
-- feature is switched on, and only of players whom the servers ask for it.

local arrival = require "Town/arrival"

-- Seconds between two looks at what has gathered.
local interval = 10

-- "AccountSwitch" has the features that can be switched, by name. The server tells them by their TempEntranceSwitchType.
local features = { [101] = "Share", [301] = "UILogReport" }
local forceIPv4 = 203 -- has a place of its own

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
