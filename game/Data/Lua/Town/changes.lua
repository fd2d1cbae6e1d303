-- Loads data again that has changed on the server without the player's doing. The server tells what has changed by a PushType.
local stages = require "Town/stages"

local changes = {}
local push = CS.WebSocketTag.PushService

-- Where in the data table the data of each PushType stand.
local places = {
  [1] = "zvk/baseresource", [2] = "zvk/baseinfo", [3] = "zvk/item", [4] = "zvk/actor", [16] = stages.records, [18] = "zvk/ActorGroup/1",
  [33] = "zvk/applylist", [34] = "zvk/applylist", [35] = "zvk/friendlist", [36] = "zvk/friendlist", [37] = "zvk/friendlist", [45] = "zvk/friendlist",
  [98] = "zvk/Shop/1/Goods",
}
local letters = "zvk/mail"

-- The window manager listens, since it outlives the town: data may also change while the player is in a fight. If the server
-- doesn't answer, the game goes on with what it has.
local manager = CS.UIWindowManager.Instance
local function load(place)
  if place then
    CS.DataBindingManager.Instance:SyncRemote(manager:GameRequest(place):SyncInput(false):ResetGameWhenFailed(false))
  end
end

local listeners = {
  BasePushMessage = function(message) load(places[message.pushType]) end,
  ScMails = function() load(letters) end,
}

function changes.Listen()
  for name, listener in pairs(listeners) do
    manager:UnregisterWebSocketLuaListener(push, name, listener)
    manager:RegisterWebSocketLuaListener(push, name, listener)
  end
end

-- Loads all of it again, because nobody has listened for a while.
function changes.CatchUp()
  load(letters)
  for _, place in pairs(places) do
    load(place)
  end
end

return changes
