-- A fight with cards, as the player sees and touches it. It fills Fight/screen.lua, by which whoever plays the fight out speaks to it.

local motion = require "Common/motion"
local names = require "Fight/Hud/names"
local numbers = require "Fight/numbers"
local screen = require "Fight/screen"
local settings = require "Town/settings"
local sound = require "Common/sound"
local stages = require "Town/stages"
local steps = require "Fight/steps"
local text = require "Common/text"
local window = require "Common/window"

local owner = this.Owner
local top, corner, right = owner:Child("Time"), owner:Child("Corner"), owner:Child("Right/Tray")
local ember, meant = right:Child("Strike"), corner:Child("Meant")
local ground = owner:Child("Low/Tray/Ground"):Get(CS.SpriteWidget)
local trays = { owner:Child("Low/Tray"), owner:Child("Left/Tray"), right, owner:Child("Hand/Tray") }

-- How far the lower pieces sink while blows fall.
local deep = -340

-- Seconds in which the end is only seen: lamps light up, or all sit down.
local lighting, sitting = 1.3, 1.4

local fight, stage -- as the rules know it, and its number
local hand, lamp, heads, bars, banner, scenery, ways
local answer -- what the player's choice is told to
local turn = 0 -- counts whoever begins to choose, so that what was meant for an earlier choice is known
local isNew = false -- the first stage hasn't been won yet
local hasOffered = false -- the specials of this lamp have come up once

local chosen = this:GetData("config/gamePreferences").fight or {} -- "byItself", "faster": they stay on for the next fight

local function line(who, moment)
  heads:Say(who, names.Line(who, moment))
end

-- Any of those who stand.
local function anybody()
  return fight.friends[CS.Chance.Below(#fight.friends) + 1]
end

-- Choosing --

-- Small pictures on the button.
local signs = { mira = "lantern", tobo = "bread", ilse = "kite", wren = "drum" }

local function signOf(now)
  if now.kind == "Fight_FullLamp" then
    return "flame"
  end
  return now.by and signs[now.by.name]
end

-- Picture and words stand in the middle of the button together.
local function writeButton(words, icon)
  local picture, label = ember:Child("Icon"), ember:Child("Text")
  label:Get(CS.Label).width = icon and 256 or 320
  window.Write(label, words)
  picture.Active = icon ~= nil
  local aside = 0
  if icon then
    picture:Get(CS.SpriteWidget).spriteName = "icons/" .. icon
    aside = 36
    picture.Transform.LocalPosition = CS.Vector3(aside - label:Get(CS.Label).printedSize.X / 2 - 44, 6, 0)
  end
  label.Transform.LocalPosition = CS.Vector3(aside, 6, 0)
end

-- Until the first stage has been won, somebody shows where to touch in the first turn: two alike, then the button; and later the third card
-- of "one of each", without which the button stays grey. Nil ends it.
local pointer
local function guide(canPlay)
  hand:Guide(false)
  if pointer then
    pointer:Destroy()
    pointer = nil
  end
  if canPlay == nil or not isNew or fight.turn > 1 and (canPlay or not hand.chosen[2]) then
    return
  end
  local hasLike = #hand.chosen == 1 and hand:Like(hand.chosen[1])
  if canPlay and not hasLike then
    pointer = CS.GameLogic.CreateUIEffectOnce("tutorial_topplan_02", ember:Child("Touch").Transform, false, false, owner:Child("Hand"):Get(CS.Panel).depth + 1)
  else
    local now = turn
    this:DelayInvokeInScaledSeconds(hand:UntilReady(), function()
      if answer and now == turn and (hasLike or not hand:Chosen().choice) then
        hand:Guide(true)
      end
    end)
  end
end

-- What the button says, who is meant, and whose cards are chosen.
local function showChosen()
  local now = hand:Chosen()
  window.Write(right:Child("Kind"), text(now.kind))
  writeButton(now.skill and names.Skill(now.skill) or text "Button_Strike", signOf(now))
  ember:Get(CS.ImageButton).isEnabled = now.choice ~= nil
  local foes, own = {}, {}
  if now.skill then
    foes, own = fight:Targets { skill = now.skill, by = now.by }
    bars:Meet(foes)
  elseif answer then
    bars:Meet {}
  end
  heads:Mean(foes, own)
  heads:Light(hand:Owners())
  window.Write(top:Child "About", now.skill and names.About(now.skill) or "")
  guide(now.choice ~= nil)
end

local function giveAnswer(choice)
  local say = answer
  answer = nil
  heads:Mean({}, {})
  heads:Light {}
  window.Write(top:Child "About", "")
  guide(nil)
  say(choice)
end

local function press()
  local choice = answer and not chosen.byItself and not ways.isPaused and hand:Chosen().choice
  if choice then
    giveAnswer(choice)
  end
end

-- Its cards lift as well, so that one can learn by watching.
local function chooseByItself()
  local now = turn
  local function later(seconds, f)
    steps.Later(seconds, function()
      if answer and chosen.byItself and now == turn then
        f()
      end
    end)
  end
  later(hand:UntilReady(), function()
    local isWhole, choice = pcall(fight.Best, fight)
    if not isWhole then
      return giveAnswer(nil) -- The fight finds out itself, and ends.
    end
    hand:Choose(choice)
    later(0.5, function() giveAnswer(choice) end)
  end)
end

local function begin()
  turn = turn + 1
  hand:Open(not chosen.byItself)
  if chosen.byItself then
    chooseByItself()
  end
end

-- The three round buttons --

local function pace()
  return chosen.faster and 2 or 1
end

local function showSwitches()
  corner:Child("ByItself"):Get(CS.SpriteWidget).spriteName = chosen.byItself and "by-itself-on" or "by-itself-off"
  corner:Child("Faster"):Get(CS.SpriteWidget).spriteName = chosen.faster and "faster-on" or "faster-off"
end

local function switch(name)
  chosen[name] = not chosen[name]
  settings.Change(function(preferences) preferences.fight = chosen end)
  showSwitches()
end

local function switchByItself()
  switch "byItself"
  if answer then
    hand:Drop()
    hand:Swap(false)
    begin()
  end
end

local function switchPace()
  local was = pace()
  switch "faster"
  -- A slow last blow stays slow.
  if CS.GameTime.timeScale == was then
    CS.GameTime.timeScale = pace()
  end
end

-- The lower pieces sink and come back together --

local function sink(on, seconds)
  for _, tray in ipairs(trays) do
    motion.Move(tray, 0, on and deep or 0, seconds)
  end
end

-- What whoever plays the fight out can ask for. Some give the seconds that it takes to be seen --

local shows = {}

function shows.Begin(its, number, camera)
  fight, stage = its, number
  hand:Begin(fight)
  heads:Begin(camera)
  scenery:Begin(camera)
  ways.Prepare()
  heads:Stand(fight.friends, false)
  lamp:Show(fight.lamp)
  bars:Begin(fight)
  window.Write(top:Child("Wave/Text"), text("Fight_Wave", 1, #fight.waves))
  showSwitches()
  sink(true, 0)
  isNew = stages.Run() and stage == 1 and not stages.IsWon(this:GetData(stages.records), 1)
end

function shows.Foes(foes)
  heads:Stand(foes, true)
  if fight.wave == 1 then
    this:DelayInvokeInScaledSeconds(0.6, function() line(anybody(), "start") end)
  end
  window.Write(top:Child("Wave/Text"), text("Fight_Wave", fight.wave, #fight.waves))
end

function shows.Friends(standing)
  heads:Stand(standing, false)
end

-- Somebody was touched while cards are chosen.
function shows.Touch(who)
  if who.kind then
    heads:Say(who, text("Fight_Count", who.count))
  end
end

function shows.Rise()
  banner:Clear()
  bars:Meet {}
  sink(false, 0.25)
  right:Child("Stack"):Get(CS.SpriteWidget).spriteName = #fight.stack > 0 and "stack" or "stack-empty"
  for _, friend in ipairs(fight.friends) do
    bars:March(friend, fight.brisk > 0)
  end
end

function shows.Deal()
  local isFull = fight.lamp == numbers.lamp.full
  local offers = not hasOffered
  if chosen.byItself then
    offers = fight:Best().isSpecial -- only what it will take
  end
  hand:Deal(isFull and offers or false)
  hasOffered = isFull
  lamp:Pulse(isFull and not hand.showsSpecials)
end

function shows.Choose(say)
  answer = say
  CS.GameTime.timeScale = pace()
  begin()
  showChosen()
end

-- Whoever is called is announced first.
local function announce(choice)
  local skill = names.Skill(choice.skill)
  if choice.isCall then
    sound "call-fourth"
    banner:Tell("Skill", text("Fight_Comes", names.Of(choice.by)))
    this:DelayInvokeInScaledSeconds(0.9, function() banner:Tell("Skill", skill) end)
  else
    banner:Tell("Skill", skill)
  end
  if choice.isSpecial then
    line(choice.by, "special")
  end
end

function shows.Play(its)
  lamp:Pulse(false)
  local wasDark = not lamp:IsFull()
  hand:Play(function(isLast)
    if its.choice.isSpecial then
      lamp:Spend()
    else
      lamp:Light()
    end
    if isLast then
      while lamp.steps < fight.lamp do
        lamp:Light()
      end
      if wasDark and lamp:IsFull() then
        banner:Tell("News", text "Fight_LampIsFull")
      end
      sink(true, 0.25)
      announce(its.choice)
    end
  end)
end

-- Slow motion begins with the last blow of a fight: from then on nothing can be switched.
local function endSwitches()
  local isWon = #fight.foes == 0 and fight.wave == #fight.waves
  if isWon then
    sound "last-blow"
  end
  if isWon or #fight.friends == 0 then
    for _, name in ipairs { "ByItself", "Faster", "Pause" } do
      corner:Child(name).Active = false
    end
  end
end

-- Friends say so when they are badly hurt, and when they sit down.
local wounded = {}
local function complain(friend, left)
  if left == 0 then
    line(friend, "fall")
    banner:Tell("Skill", text("Fight_SitsDown", names.Of(friend)))
    bars:March(friend, false)
  elseif left < friend.full * numbers.auto.lowBelow and not wounded[friend] then
    wounded[friend] = true
    line(friend, "hurt")
  end
end

function shows.Hit(hit, blow)
  local who, isLast = hit.target, blow >= #hit.hurts
  local left = heads:Hurt(who, hit.hurts[blow] or 0, isLast and hit.left)
  bars:Change(who, left)
  heads:Flash(who)
  if not isLast then
    return
  end
  if who.person then
    complain(who, left)
  end
  if hit.falls then
    endSwitches()
    heads:Fall(who)
  elseif hit.broken then
    shows.Breath(who, false)
  elseif hit.tossed or hit.dazed then
    heads:Word(who, hit.tossed and "Fight_OnItsBack" or "Fight_Dazed")
  end
  heads:Count(who, who.count)
end

function shows.Heal(heal)
  local who = heal.target
  heads:Hurt(who, -heal.points, who.hp)
  bars:Change(who, who.hp)
  if heal.points > 0 then
    sound "healed"
  end
  if bars:March(who, fight.brisk > 0) then
    heads:Word(who, "Fight_Brisk")
  end
end

function shows.Counts()
  bars:Meet {}
  heads:CountDown()
  sound "count-fall"
  return 0.2
end

function shows.Act(act)
  heads:Act(act.foe)
  sound "count-zero"
  sound(act.foe.kind.voice)
  line(act.foe, "special")
  banner:Tell("Skill", names.Skill(act.skill))
  return 0.3
end

-- It counts anew.
function shows.Acted(foe)
  heads:Count(foe, foe.count)
end

function shows.Breath(_, on)
  banner:Tell("Breath", text(on and "Fight_Breath" or "Fight_BreathBroken"))
end

function shows.Wave()
  sound "wave-arrives"
  local sign = top:Child("Wave")
  sign.Transform.LocalScale = CS.Vector3(1, 0, 1)
  motion.Grow(sign, 1, 0.25)
  return 0.25
end

-- They pose, or sit down; then the card tells how it went.
function shows.End(won, reason, done)
  for _, name in ipairs { "Friends", "Time", "Corner", "Banner", "Heads/Signs", "Heads/Numbers" } do
    owner:Child(name).Active = false
  end
  if won then
    scenery:Light()
    line(anybody(), "win")
  end
  this:DelayInvokeInSeconds(won and lighting or sitting, function()
    owner:Child("Heads").Active = false
    ways.End(won, reason, done)
  end)
end

shows.Pace = pace

function shows.IsPaused()
  return ways.isPaused
end

-- The window itself --

function SetupWindow()
  hand = require("Fight/Hud/hand").New(this, owner:Child("Hand"), showChosen, press)
  lamp = require("Fight/Hud/lamp").New(owner:Child("Left/Tray/Lamp"))
  heads = require("Fight/Hud/heads").New(this, owner:Child("Heads"), function(on)
    scenery:Breathe(on)
    if on then
      shows.Breath(nil, true)
    end
  end)
  bars = require("Fight/Hud/bars").New(owner:Child("Friends"), meant)
  banner = require("Fight/Hud/banner").New(this, owner:Child("Banner"))
  scenery = require("Fight/Hud/scenery").New(this)
  window.Press(ember, press, "empty")
  window.OnKey(ember, CS.Key.Enter, press)
  window.Press(lamp.place, function()
    if answer and not chosen.byItself and fight.lamp == numbers.lamp.full then
      hand:Swap(not hand.showsSpecials)
    end
  end, "empty")
  window.Press(corner:Child("ByItself"), switchByItself)
  window.Press(corner:Child("Faster"), switchPace)
  ways = require("Fight/Hud/ways").New(corner:Child "Pause", "Fight_Help", function() CS.GameTime.timeScale = pace() end)
end

function InitWindow()
  for name, show in pairs(shows) do
    screen[name] = show
  end
  this:Bind("FightUI/HudText", function(number) heads:PopUp(number) end)
end

-- The last seconds can be seen and heard.
local low, last = 20, 10
local seconds
local function showClock(left)
  seconds = left
  window.Write(top:Child("Clock/Left"), ("%d:%02d"):format(left // 60, left % 60))
  top:Child("Clock"):Get(CS.SpriteWidget).spriteName = left <= low and "clock-low" or "clock"
  if left == low then
    banner:Tell("News", text "Fight_LastSeconds")
  elseif left <= last then
    sound "countdown-tick"
  end
end

-- Where the clock leaves no room beside it, whoever will be hit comes below the three buttons.
local wide = 1840
local function resize(width)
  hand:Resize(width)
  scenery:Resize()
  meant.Transform.LocalPosition = width > wide and CS.Vector3(-800, -18, 0) or CS.Vector3(-448, -150, 0)
  if pointer then
    showChosen()
  end
end

function UpdateWindow()
  if ground.width ~= hand.width then
    resize(ground.width)
  end
  local left = fight and math.ceil(fight.left)
  if left ~= seconds then
    showClock(left)
  end
end

function LateUpdateWindow()
  heads:Update()
end

function UninitWindow()
  for name in pairs(shows) do
    screen[name] = nil
  end
  heads:End()
  scenery.End()
end
