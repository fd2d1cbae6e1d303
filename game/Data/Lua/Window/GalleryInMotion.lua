-- A page of the gallery: comments fly over the quay, a lantern is hit and healed, and a hand of
-- cards is dealt, locked and played.

local window = require "Common/window"

local page = this.Owner
local comments = page:Child("Comments/View")
local hand = page:Child("Hand")
local write = page:Child("Write")
local own = write:Child("Own"):Get(CS.InputField)
local manager = CS.DanmukuManager.Instance

local words = {
  "good evening keeper! can you see my house?", "nice sea, very long", "That’s my boat.", "the moon is early", "definitely plum",
  "Twenty-four in town. Correct.", "Soup tonight.", "no hurry", "We can’t see your hands, Pim.", "it IS getting late",
  "Quiet is underrated.", "which one is that lamp twenty-four?", "bump", "Ferry is cancelled.", "不急。", "安静被低估了。",
}
local skills = { mira = "Three strokes", tobo = "Flat of the peel", wren = "Short roll", ilse = "Paper wings" }

local scene

-- Comments --

local laneTime = 0.35 -- seconds until the countdown of each lane goes down by one
local mine = {}
local untilLane, untilBatch, said = 0, 0, 0

local function color(hex)
  return CS.Color(tonumber(hex:sub(1, 2), 16) / 255, tonumber(hex:sub(3, 4), 16) / 255, tonumber(hex:sub(5, 6), 16) / 255, 1)
end

-- Comments of the player have a plate of their own.
local function mark()
  for i = 0, #comments.Children - 1 do
    local carrier = comments.Children[i]
    local label = carrier:Get(CS.Label)
    local isMine = mine[label.text] == true
    label.color = color(isMine and "B65C24" or "FFF6DF")
    carrier:Child("Plate"):Get(CS.SpriteWidget).spriteName = isMine and "comments/plate-mine" or "comments/plate"
  end
end

local function fly(seconds)
  untilLane, untilBatch = untilLane - seconds, untilBatch - seconds
  if untilLane < 0 then
    untilLane = laneTime
    local free = manager.DanmuPoolReady
    for i = 0, free and #free - 1 or -1 do
      free[i] = free[i] - 1
    end
  end
  if untilBatch < 0 then
    untilBatch = comments:Get(CS.UIDanmuku).BatchIntervalInUse
    for _ = 1, 5 do
      said = said % #words + 1
      manager:InputDanmu(words[said], false)
    end
    manager:ResumeDanmuRoutine()
  end
  mark()
end

local function begin()
  manager:InitDanmuPool(comments)
  manager.DanmuPoolReady = { 0, 0, 0, 0, 0, 0 }
  manager:StartDanmuRoutine()
end

local function say()
  if own.value ~= "" then
    mine[own.value] = true
    manager:InputDanmu(own.value, true)
    own.value = ""
  end
end

-- Numbers over the lantern --

local damage, healing = page:Child("Numbers/Texts/Damage"):Get(CS.HUDText), page:Child("Numbers/Texts/Healing"):Get(CS.HUDText)
local untilBlow, blows = 0, 0

local function strike(seconds)
  untilBlow = untilBlow - seconds
  if untilBlow > 0 then
    return
  end
  untilBlow = 0.5
  blows = blows + 1
  if blows % 4 == 0 then
    healing:Add("+" .. math.random(10, 40), color("B0D9DA"), CS.Vector3(0, 110, 0), 0, true, false)
  else
    damage:Add(tostring(math.random(12, 480)), CS.Color.White, CS.Vector3(math.random(-50, 50), 20, 0), 0, true, true)
  end
end

-- Cards --

local cards = {}
local chosen = {}
local size = 5

-- Cards like the chosen one glow in its colour, and those that go with it in another.
local function glow()
  local first = next(chosen)
  for _, info in ipairs(cards) do
    local joins = first ~= nil and not chosen[info]
    local alike = joins and info:GetActorID() == first:GetActorID()
    info:SetEffectActive(CS.CardUIEffect.SHOW, not first)
    info:SetEffectActive(CS.CardUIEffect.LINK1, alike)
    info:SetEffectActive(CS.CardUIEffect.LINK2, joins and not alike)
  end
end

local function move(info, rise, seconds, delay)
  local tween = info.btn:Get(CS.TweenPosition) or info.btn:Add(CS.TweenPosition)
  tween.from = info.btn.Transform.LocalPosition
  tween.to = CS.Vector3(info.baseX, info.baseY + rise, 0)
  tween.duration, tween.delay = seconds, delay or 0
  tween:PlayForward()
  tween:ResetToBeginning()
end

local function choose(info)
  if not info:IsEnableClick() then
    return
  end
  chosen[info] = not chosen[info] or nil
  if chosen[info] then
    info:ActiveCard(1)
  else
    info:SetEffectActive(CS.CardUIEffect.ACTIVE, false)
  end
  move(info, chosen[info] and 44 or 0, 0.12)
  glow()
end

local function deal()
  chosen = {}
  local people = { "mira", "tobo", "wren", "ilse" }
  for i = 1, size do
    local info = cards[i]
    if not info then
      info = CS.UIActorCardButtonInfo()
      info.btn = window.Add("Window/Gallery/PlayingCard", hand)
      info:InitEffect(hand:Get(CS.Panel).depth)
      window.Press(info.btn, function() choose(info) end, "empty")
      cards[i] = info
    end
    info:ClearBtnInfo()
    local who = math.random(#people)
    info.cardLua = { actorID = who }
    local off = i - (size + 1) / 2
    info.baseX, info.baseY = 184 * off - 60, -225 - 3 * off * off
    info.btn:Get(CS.SpriteWidget).spriteName = people[who]
    window.Write(info.btn:Child("Name"), skills[people[who]])
    info.btn.Transform.LocalPosition = CS.Vector3(info.baseX, info.baseY - 500, 0)
    info.btn.Transform.LocalEuler = CS.Vector3(0, 0, -2.2 * off)
    info:SetBtnActive(true)
    info:SetBtnEnable(true)
    move(info, 0, 0.3, 0.04 * i)
  end
  glow()
end

local function lock()
  local info = cards[math.random(#cards)]
  info.manualLock = not info.manualLock
  info:SetBtnEnable(true)
  glow()
end

local function play()
  for info in pairs(chosen) do
    info:DisActiveCard(1)
    info:ClearBtnInfo()
  end
  chosen = {}
  glow()
end

function Create()
  window.Add("Widgets/Comment", comments)
  comments:Get(CS.UIDanmuku):Execute()
  window.Press(write:Child("Send"), say)
  own.onSubmit:Add(say)
  own.onChange:Add(function() window.Write(write:Child("Own/Length"), own.value == "" and "" or utf8.len(own.value) .. " / 40") end)
  window.Press(page:Child("Buttons/Deal"), deal)
  window.Press(page:Child("Buttons/Lock"), lock)
  window.Press(page:Child("Buttons/Play"), play)
end

-- Hides the window's paper, so that the scene behind it shows.
local function showPaper(on)
  local owner = page:GetAbove(CS.UILuaWindow).Owner
  owner:Child("Card"):Get(CS.SpriteWidget).Enabled = on
  owner:Child("Blur").Active, owner:Child("Shade").Active = on, on
end

function Enable()
  showPaper(false)
  if not scene then
    scene = CS.ResourceManager.Instance:InstantiateTemplate("Window/Gallery/Scene", CS.Vector3.Zero, CS.Quaternion.Identity)
    local camera = scene:Child("Camera"):Get(CS.Camera)
    CS.GameGlobal.Instance:AssignCameraRenderTexture(camera)
    damage.ambigiousFont = CS.ResourceManager.Instance:GetUIFont("Number")
    for _, texts in ipairs { damage, healing } do
      texts:Get(CS.UIFollowTarget):Init(scene:Child("Rope/Lantern/Flame").Transform, camera, CS.UIBaseProcess.Instance:GetCamera(), CS.Vector3.Zero)
      texts:Init(20, scene.Transform)
    end
  end
  scene.Active = true
  begin()
end

function Frame(seconds)
  -- The cards' effects lie above the hand's panel, so its depth must be known first.
  if #cards == 0 and hand:Get(CS.Panel).depth > 0 then
    deal()
  end
  if write:Child("On"):Get(CS.Toggle).value then
    fly(seconds)
  end
  strike(seconds)
end

function Disable()
  manager:StopDanmuRoutine()
  -- This comes first: otherwise the scene would shine through the blurred edge of the paper.
  scene.Active = false
  showPaper(true)
end

function Destroy()
  if scene and not scene:IsNull() then
    scene:Destroy()
  end
end
