-- The town: people who speak when they are tapped, the player's money, and buttons for all other windows.

local window = require "Common/window"
local signs = require "Common/signs"
local sound = require "Common/sound"
local routine = require "Common/routine"
local text = require "Common/text"
local goods = require "Town/goods"
local chat = require "Town/chat"
local stages = require "Town/stages"

local people = this.Owner:Child("Quay/People")
local speech = people:Child("Speech")
local talk = this.Owner:Child("Talk/Chat")

-- Shows a speech bubble above somebody until it has been read, or until somebody else speaks.
local silence
local function say(place, height, words)
  this:StopRoutine(silence)
  speech.Active = true
  local bubbleHeight = window.Speak(speech, words)
  -- The bubble is as wide as its text. Its tail stays at the speaker's mouth.
  local width = math.ceil(speech:Child("Text"):Get(CS.Label).printedSize.X) + 90
  speech:Get(CS.SpriteWidget).width = width
  local at = place.Transform.LocalPosition + CS.Vector3(width / 2 - 30, height + bubbleHeight / 2, 0)
  -- The whole bubble stays in the picture, however far the quay is dragged.
  local pan = people.Transform.LocalPosition.X
  local limit = CS.UIBaseProcess.DesignHeight * CS.UIBaseProcess.AdaptedAspect / 2 - width / 2 - 10
  at.X = math.max(-limit, math.min(limit, at.X + pan)) - pan
  speech.Transform.LocalPosition = at
  speech:Get(CS.TweenScale):Begin()
  silence = this:DelayInvokeInSeconds(2 + #words / 15, function() speech.Active = false end)
end

-- The height of the speech bubble above somebody's feet. Mira's is above the sign of the letters.
local heights = { Tobo = 340, Mira = 350, Ilse = 330, Wren = 240 }

-- Lets somebody speak when an object is tapped. Everybody has ten lines, and never says the same twice in a row.
local last = {}
local function letSpeak(place, who, height)
  window.Press(place, function()
    local next = math.random(0, 8)
    last[who] = next >= (last[who] or 9) and next + 1 or next
    say(people:Child(who), height, text("lamplighters_" .. who:lower() .. "_town_" .. last[who]))
  end)
end

-- Dresses somebody as in the line-up. The server may know more actors than those on the quay.
local lamplighters = { [1001] = "Mira", [1002] = "Tobo", [1003] = "Ilse", [1004] = "Wren" }
local function dress(actor)
  local name = lamplighters[actor.id]
  if name then
    people:Child(name .. "/Figure"):Get(CS.ActorUIPreview):ResetActor(actor.id, actor.actorSkin or 0)
  end
end

local strokes = 0
local function stroke()
  strokes = strokes + 1
  say(people:Child("Cat"), 60, text(strokes % 4 == 0 and "Town_CatTooMuch" or "Town_CatStroked"))
end

-- The dragon over the sea greets a player who taps it, once at a time, and drifts on.
local function call(dragon)
  local paper = dragon:Child("Paper"):Get(CS.EffectGenerator)
  local clips = paper.m_effectInstance:Get(CS.ClipAnimation)
  local greeting = clips:GetState "Greet"
  if greeting.Enabled then
    return
  end
  sound "kite-throw"
  clips:CrossFade("Greet", 0.25)
  routine.Start(paper, function(wait)
    while greeting.Enabled do
      wait()
    end
    clips:CrossFade("Idle", 0.25)
  end)
end

-- Shows the player's name, level and money. Each level needs 100 more experience than the one before.
local function showKeeper()
  local info = this:GetData("zvk/baseinfo")
  local held = goods.ShowPurse(this.Owner:Child("Corner"), this:GetData("zvk/baseresource"))
  local plate = this.Owner:Child("Keeper")
  window.Write(plate:Child("Name"), this:GetData("town/name") or "")
  window.Write(plate:Child("Level"), info and info.level or "")
  plate:Child("Experience"):Get(CS.ProgressBar).value = info and (held[goods.Experience] or 0) / (100 * info.level) or 0
end

local function showLetters(letters)
  local new = 0
  for _, letter in ipairs(letters or {}) do
    new = new + (letter.read and 0 or 1)
  end
  local badge = this.Owner:Child("Corner/Letters/New")
  badge.Active = new > 0
  window.Write(badge:Child("Text"), new)
end

local function showTalk()
  local lines = this:GetData("town/chat")
  local line = lines and lines[#lines]
  if line then
    window.Write(talk:Child("Name"), chat.Who(line))
    signs.Write(talk:Child("Text"), chat.Words(line))
  end
end

function SetupWindow()
  for id in pairs(lamplighters) do
    dress { id = id }
  end
  for who, height in pairs(heights) do
    letSpeak(people:Child(who), who, height)
  end
  letSpeak(people:Child("Kites"), "Ilse", heights.Ilse)
  letSpeak(people:Child("Drum"), "Wren", heights.Wren)
  window.Press(people:Child("Cat"), stroke)
  -- The quay can also be dragged at the dragon.
  local dragon = this.Owner:Child("Quay/FarMoves/Dragon")
  window.Press(dragon, call, "empty")
  CS.EventListener.Get(dragon).onDrag = function(_, movement) CS.EventListener.Get(this.Owner:Child("Quay")).onDrag(dragon, movement) end

  for place, name in pairs {
    [people:Child("Letters")] = "Letters", [this.Owner:Child("Corner/Letters")] = "Letters", [people:Child("Bakery")] = "Shop",
    [this.Owner:Child("Corner/Settings")] = "Settings", [talk] = "Chat",
  } do
    window.Press(place, function() window.Open(name) end)
  end
  for _, name in ipairs { "News", "LineUp", "Bag", "Room", "Friends", "Shop", "Map" } do
    window.Press(this.Owner:Child("Ways/" .. name), function() window.Open(name) end)
  end
  window.Press(this.Owner:Child("Ways/Fight"), function() window.Open "Map" end)
  local function onTop(f)
    return function()
      if CS.UIWindowManager.Instance:WindowStackOnTop().Name == "City" then
        f()
      end
    end
  end
  window.OnKey(talk, CS.Key.Enter, onTop(function() window.Open "Chat" end))
  window.OnKey(this.Owner:Child("Quay"), CS.Key.Escape, onTop(function() window.Ask(text "Ask_Quit", CS.Application.Quit) end))
end

-- Mira greets the player once after signing in, as soon as the town can be seen.
local function greet()
  if this:GetData "town/isGreeted" == false then
    this:SetData("town/isGreeted", true)
    this:DelayInvokeInSeconds(0.8, function() say(people:Child("Mira"), heights.Mira, text("Login_Welcome", this:GetData "town/name")) end)
  end
end

-- Requested in advance, so that the windows are filled when they open.
local ahead = { "zvk/item", "zvk/ActorGroup/1", "zvk/applylist", "zvk/friendlist", "zvk/Shop/1/Goods", "zvk/dorm", stages.records }

function InitWindow()
  this.Owner:Child("Quay"):Get(CS.LuaInjector).Sandbox.Arrive()
  greet()
  this:BindRemote(this:GameRequest("zvk/baseinfo"), showKeeper, true)
  this:BindRemote(this:GameRequest("zvk/baseresource"), showKeeper, true)
  this:BindRemote(this:GameRequest("zvk/mail"), showLetters, true)
  this:BindRemote(this:GameRequest("zvk/actor"), function(actors)
    for _, actor in ipairs(actors or {}) do
      dress(actor)
    end
  end, true)
  this:Bind("town/chat", showTalk, true)
  this:Bind("config/gamePreferences", showTalk)
  -- If the server has failed to send what the town itself shows, that is requested again when the player comes back from a window.
  this:Bind("NavigationContext", function(top)
    for _, name in ipairs { "zvk/baseinfo", "zvk/baseresource", "zvk/mail" } do
      if top == "City" and not this:GetData(name) then
        CS.DataBindingManager.Instance:HandleRemoteChanged(name, false)
      end
    end
  end)
  chat.Listen(this)
  for _, name in ipairs(ahead) do
    CS.DataBindingManager.Instance:SyncRemote(this:GameRequest(name):SyncInput(false))
  end
  -- The largest pictures are loaded in advance as well. Otherwise the first click would have to wait for them.
  for _, path in ipairs { "Window/Map/Map", "Dependencies/Atlas/Town", "Dependencies/Atlas/Fight", "Dependencies/Atlas/Furniture" } do
    CS.ResourceManager.Instance:Preload(path, nil)
  end
  stages.SettleOld()
end
