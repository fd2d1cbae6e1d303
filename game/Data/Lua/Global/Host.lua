-- Tells the player what the host of the game has reported: the telephone, or what stands in for it.

local json = require "quibbet"
local arrival = require "Town/arrival"
local text = require "Common/text"

-- With the player's data card, the game's traffic is free of charge.
this:RegisterGameEvent("GetDolmenStatus", function(arguments)
  if arguments[0] then
    this:BroadcastGameEvent("ShowHintText", text "Host_DataCard")
  end
end)

-- The disk is full, or the game may not write there. The player is told once.
local isTold = false
this:RegisterGameEvent("HostKeepsNothing", function()
  if not isTold then
    isTold = true
    this:BroadcastGameEvent("ShowMessageOK", text "Host_KeepsNothing")
  end
end)

-- The player has followed a link outside the game, such as {"window": "News"}. Anybody may have written it, so it can
-- open only the windows that a link in a letter can open.
this:RegisterGameEvent("YandleMesssageListener", function(arguments)
  local isRead, link = pcall(json.decode, arguments[0])
  if isRead and type(link) == "table" then
    this:BroadcastGameEvent("OnLinkClick", link.window)
  end
end)

-- In reply, the host reports the data card, and the link if there was one.
arrival(this, function()
  CS.NativeInterface.External_ReportWorldId(tostring(this:GetData "worldId"))
end)
