-- Ends the player's session: shows the reason, which is the key of a text or the number of a kick, and restarts the game.
local session = require "Town/session"
local explain = require "Town/explain"

local kicks = {
  [1000] = "GmKicked", [1001] = "TimeOut", [1002] = "OtherWorldLogin", [1003] = "OtherSessionLogin", [1004] = "UnKownWs",
  [1005] = "UnKownPlayer", [1006] = "SessionVerifyFailed", [1007] = "ReconnectFailed", [1008] = "ServerClose",
  [1009] = "ServerException", [1010] = "ReconnectReject", [1011] = "Sorvik", [1019] = "Vostle",
  [2000] = "NeedLoginAgain", [2035] = "FixDataError",
}

-- After these kicks the session's token is still valid: a player who chose to stay signed in needs no password.
local lostLines = { TimeOut = true, ReconnectFailed = true, ServerClose = true, ServerException = true, ReconnectReject = true }

return function(reason, ban, ends)
  local kick = kicks[reason]
  if not lostLines[kick or tostring(reason):match "^Error_KickReason_(.*)"] then
    session.Forget()
  elseif kick and CS.Scenes.Current ~= "SceneCity" then
    return -- The fight or the cartoon goes on, and the town opens a new connection.
  end
  local why = explain(kick and "Error_KickReason_" .. kick or reason, "Error_KickReason_NeedLoginAgain", ban, ends)
  CS.GameEvent.Instance:Broadcast("ShowMessageOK", why, function()
    CS.GameGlobal.Instance:ResetGame()
  end)
end
