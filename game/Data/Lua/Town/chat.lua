-- What the town says. It comes over the push connection and stands at "town/chat": a list of { who, words, isOwn }, to be
-- read with chat.Translate, since the player may choose another language meanwhile.
local text = require "Common/text"
local ashore = require "Town/ashore"

local chat = {}
local push = CS.WebSocketTag.PushService
local mostLines = 100
local lines

-- The townsfolk speak the player's language, players their own.
function chat.Translate(words)
  return CS.LocaleManager.Instance:IsExist(words) and text(words) or words
end

local function Publish()
  CS.DataBindingManager.Instance:SetData("town/chat", lines)
end

local function Hear(message)
  table.insert(lines, {
    who = message.sender,
    words = message.localStr ~= "" and message.localStr or message.content,
    isOwn = message.senderId == CS.BrannockManager.Instance:GetOpenId(),
  })
  if #lines > mostLines then
    table.remove(lines, 1)
  end
  Publish()
end

-- Goes on as long as the component does. What was said before is told once, at the first coming in.
function chat.Listen(component)
  component:RegisterWebSocketLuaListener(push, "WorldMessage", Hear)
  if lines then
    return Publish()
  end
  lines = {}
  CS.BrannockManager.Instance:RegisterWebSocketKickCallback(push, function(connection)
    ashore(connection.DisconnectReason)
  end)
  component:WebSocketSendLua(push, "CsLogin", {})
end

function chat.Say(component, words)
  component:GameRequest("zvk/chat"):SyncInput(false):Post({ __prototype = "ApiChat", content = words, channel = 1 }, nil, nil)
end

return chat
