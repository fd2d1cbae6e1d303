-- Shows all widgets. The pages are templates; this script gives them their functions.

local window = require "Common/window"

local pages = this.Owner:Child("Card/Pages")

local icons = { "bag", "bell", "bread", "calendar", "coin", "drum", "friends", "gem", "heart", "home", "kite", "lantern",
  "map", "shop", "star", "sword", "trophy" }

local function fillLetters()
  local items = pages:Child("Lists/Letters/View/Items")
  for i = 1, 100 do
    local item = window.Add("Widgets/ListItem", items)
    window.Write(item:Child("Text"), "Letter 信 " .. i)
    item:Child("Icon"):Get(CS.SpriteWidget).spriteName = "icons/" .. icons[i % #icons + 1]
    window.Press(item, function() print("Letter " .. i) end)
  end
end

local function fillIcons(path, count, ...)
  for i = 1, count do
    local item = window.Add("Widgets/RoundButton", pages:Child(path))
    item:Child("Icon"):Get(CS.SpriteWidget).spriteName = "icons/" .. icons[i % #icons + 1]
    for _, component in ipairs { CS.DragScrollView, ... } do
      item:Add(component)
    end
  end
end

-- Mira stands outside of the scene, in front of a camera of her own.
local rig
local frame = pages:Child("Puppets/Frame/Picture")

local function showPuppet()
  rig = CS.EmoteManager.Instance:CreateRender("Effect/Cartoon/MiraRig")
  frame:Get(CS.EmoteRenderBinder).m_emoteRenderer = rig
  local mira = rig:GetSequencePlayer(0)
  window.Press(pages:Child("Puppets/Talk"), function()
    mira:PlayAnimation("talk")
    mira:PlayAudio(CS.ResourceManager.Instance:GetAudioClip("Audio/Voice/72_mira"))
  end, "empty")
  window.Press(pages:Child("Puppets/Move"), function() mira:RandomPlayAnimation() end, "empty")
end

function SetupWindow()
  window.Closes(this.Owner)
  for _, name in ipairs { "Off", "OffBig" } do
    pages:Child("Controls/" .. name):Get(CS.ImageButton).isEnabled = false
  end
  window.Press(pages:Child("Controls/Go"), function()
    this:BroadcastGameEvent("ShowMessageYesNo", "Shall we?", function(answer) print(answer) end)
  end)
  for _, name in ipairs { "Theirs", "Mine" } do
    local bubble = pages:Child("Controls/" .. name)
    window.Speak(bubble, bubble:Child("Text"):Get(CS.Label).text)
  end
  fillLetters()
  fillIcons("Lists/Bag/Items", 60)
  -- A clicked icon moves to the middle.
  fillIcons("Lists/Page/People", 12, CS.CenterOnClick)
  showPuppet()
end

-- The picture is a renderer, not a widget, so it needs the panel's sorting order.
function UpdateWindow()
  frame:Get(CS.MeshRenderer).SortingOrder = this.Owner:Get(CS.Panel).sortingOrder
end

function DestroyWindow()
  CS.EmoteManager.Instance:DestroyRender(rig)
end
