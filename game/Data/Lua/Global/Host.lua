-- Tells players what the host around the game has reported: the telephone, or what stands in for it.

local json = require "quibbet"
local arrival = require "Town/arrival"
local text = require "Common/text"

-- The player's data card is one with which the game costs no traffic.
this:RegisterGameEvent("GetDolmenStatus", function(arguments)
  if arguments[0] then
    this:BroadcastGameEvent("ShowHintText", text "Host_DataCard")
  end
end)

-- The disk is full, or the game may not write there. Once is enough.
local isTold = false
this:RegisterGameEvent("HostKeepsNothing", function()
  if not isTold then
    isTold = true
    this:BroadcastGameEvent("ShowMessageOK", text "Host_KeepsNothing")
  end
end)

-- The files of the server on this machine were damaged. They were put aside, and it has begun new ones.
this:RegisterGameEvent("HostHasLost", function()
  this:BroadcastGameEvent("ShowMessageOK", text "Host_HasLost")
end)

-- {"window": "News"}: a link outside the game, which anybody may have written. It may open the same windows as one in a letter.
this:RegisterGameEvent("YandleMesssageListener", function(arguments)
  local isRead, link = pcall(json.decode, arguments[0])
  if isRead and type(link) == "table" then
    this:BroadcastGameEvent("OnLinkClick", link.window)
  end
end)

-- The host answers with the data card, and with the link if there was one.
arrival(this, function()
  CS.NativeInterface.External_ReportWorldId(tostring(this:GetData "worldId"))
end)
