-- What the host around the game has to tell whoever comes into town.

local json = require "quibbet"
local arrival = require "Town/arrival"
local text = require "Common/text"

-- The harbour's own data card.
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

-- The files of the town on this machine were damaged. They lie aside, and new ones have begun.
this:RegisterGameEvent("HostHasLost", function()
  this:BroadcastGameEvent("ShowMessageOK", text "Host_HasLost")
end)

-- {"window": "News"}: a link outside the game leads as far as one in a letter. Anybody may have written it.
this:RegisterGameEvent("YandleMesssageListener", function(arguments)
  local isRead, link = pcall(json.decode, arguments[0])
  if isRead and type(link) == "table" then
    this:BroadcastGameEvent("OnLinkClick", link.window)
  end
end)

-- The host answers with both.
arrival(this, function()
  CS.NativeInterface.External_ReportWorldId(tostring(this:GetData "worldId"))
end)
