-- The window for a fight with cards. It sets the functions of Fight/screen.lua that Fight/round.lua calls.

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
local strike, targetBar = right:Child("Strike"), corner:Child("Meant")
local ground = owner:Child("Low/Tray/Ground"):Get(CS.SpriteWidget)
local trays = { owner:Child("Low/Tray"), owner:Child("Left/Tray"), right, owner:Child("Hand/Tray") }

-- How far the trays at the bottom sink while an act is running.
local sunkenY = -340

-- Seconds before the result card: the lamps light up, or the friends sit down.
local lighting, sitting = 1.3, 1.4

local fight, stage -- the fight of the rules, and the number of the stage
local hand, lamp, heads, bars, banner, scenery, ways
local answer -- the function that gets the player's choice; nil while there is nothing to choose
local turn = 0 -- counts the choices, so that delayed calls for an earlier choice can be ignored
local isNew = false -- the player hasn't won the first stage yet
local hasOffered = false -- the specials were shown once since the lamp is full

local switches = this:GetData("config/gamePreferences").fight or {} -- "byItself" and "faster", which are saved for the next fight

local function line(who, moment)
  heads:Say(who, names.Line(who, moment))
end

-- Returns one of the friends who are standing.
local function anybody()
  return fight.friends[CS.Chance.Below(#fight.friends) + 1]
end

-- Choosing --

-- The icon on the button for each person.
local icons = { mira = "lantern", tobo = "bread", ilse = "kite", wren = "drum" }

local function iconOf(selection)
  if selection.kind == "Fight_FullLamp" then
    return "flame"
  end
  return selection.by and icons[selection.by.name]
end

-- Centres the icon and the text together on the button.
local function writeButton(words, icon)
  local picture, label = strike:Child("Icon"), strike:Child("Text")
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

-- Until the first stage is won, an effect shows the player where to touch in the first turn: two cards alike, then the
-- button. Later it shows only the third card of "one of each", without which the button stays grey. Nil ends the help.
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
    pointer = CS.GameLogic.CreateUIEffectOnce("tutorial_topplan_02", strike:Child("Touch").Transform, false, false, owner:Child("Hand"):Get(CS.Panel).depth + 1)
  else
    local askedTurn = turn
    this:DelayInvokeInScaledSeconds(hand:UntilReady(), function()
      if answer and askedTurn == turn and (hasLike or not hand:Chosen().choice) then
        hand:Guide(true)
      end
    end)
  end
end

-- Updates the text on the button, the rings of the targets, and the owners of the chosen cards.
local function showChosen()
  local selection = hand:Chosen()
  window.Write(right:Child("Kind"), text(selection.kind))
  writeButton(selection.skill and names.Skill(selection.skill) or text "Button_Strike", iconOf(selection))
  strike:Get(CS.ImageButton).isEnabled = selection.choice ~= nil
  local foes, own = {}, {}
  if selection.skill then
    foes, own = fight:Targets { skill = selection.skill, by = selection.by }
    bars:ShowTarget(foes)
  elseif answer then
    bars:ShowTarget {}
  end
  heads:MarkTargets(foes, own)
  heads:Light(hand:Owners())
  window.Write(top:Child "About", selection.skill and names.About(selection.skill) or "")
  guide(selection.choice ~= nil)
end

local function giveAnswer(choice)
  local say = answer
  answer = nil
  heads:MarkTargets({}, {})
  heads:Light {}
  window.Write(top:Child "About", "")
  guide(nil)
  say(choice)
end

local function press()
  local choice = answer and not switches.byItself and not ways.isPaused and hand:Chosen().choice
  if choice then
    giveAnswer(choice)
  end
end

-- Plays by itself. The chosen cards rise as well, so that the player can learn from it.
local function chooseByItself()
  local askedTurn = turn
  local function later(seconds, f)
    steps.Later(seconds, function()
      if answer and switches.byItself and askedTurn == turn then
        f()
      end
    end)
  end
  later(hand:UntilReady(), function()
    local isWhole, choice = pcall(fight.Best, fight)
    if not isWhole then
      return giveAnswer(nil) -- Fight/round.lua runs into the same error, and ends the fight.
    end
    hand:Choose(choice)
    later(0.5, function() giveAnswer(choice) end)
  end)
end

local function begin()
  turn = turn + 1
  hand:Open(not switches.byItself)
  if switches.byItself then
    chooseByItself()
  end
end

-- The three round buttons --

local function pace()
  return switches.faster and 2 or 1
end

local function showSwitches()
  corner:Child("ByItself"):Get(CS.SpriteWidget).spriteName = switches.byItself and "by-itself-on" or "by-itself-off"
  corner:Child("Faster"):Get(CS.SpriteWidget).spriteName = switches.faster and "faster-on" or "faster-off"
end

local function switch(name)
  switches[name] = not switches[name]
  settings.Change(function(preferences) preferences.fight = switches end)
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
  -- The slow motion of the last blow stays.
  if CS.GameTime.timeScale == was then
    CS.GameTime.timeScale = pace()
  end
end

-- The trays at the bottom --

local function sink(on, seconds)
  for _, tray in ipairs(trays) do
    motion.Move(tray, 0, on and sunkenY or 0, seconds)
  end
end

-- The functions that Fight/round.lua calls. Some return how many seconds it takes to see them --

local shows = {}

function shows.Begin(newFight, number, camera)
  fight, stage = newFight, number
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

-- Somebody was touched while the player chooses cards.
function shows.Touch(who)
  if who.kind then
    heads:Say(who, text("Fight_Count", who.count))
  end
end

function shows.Rise()
  banner:Clear()
  bars:ShowTarget {}
  sink(false, 0.25)
  for _, friend in ipairs(fight.friends) do
    bars:March(friend, fight.brisk > 0)
  end
end

function shows.Deal()
  right:Child("Stack"):Get(CS.SpriteWidget).spriteName = #fight.stack > 0 and "stack" or "stack-empty"
  local isFull = fight.lamp == numbers.lamp.full
  local offers = not hasOffered
  if switches.byItself then
    offers = fight:Best().isSpecial -- only if it will play one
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

-- Announces a skill. A person who was called is announced before.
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

function shows.Play(played)
  lamp:Pulse(false)
  local wasDark = not lamp:IsFull()
  hand:Play(function(isLast)
    if played.choice.isSpecial then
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
      announce(played.choice)
    end
  end)
end

-- With the last blow of a fight, slow motion begins, and nothing can be switched any more.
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

-- Lets friends speak when they are badly hurt, and when they sit down.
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
  bars:ShowTarget {}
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

-- A foe has acted, and its count begins again.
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

-- Everybody poses or sits down. Then the result card opens.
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
  bars = require("Fight/Hud/bars").New(owner:Child("Friends"), targetBar)
  banner = require("Fight/Hud/banner").New(this, owner:Child("Banner"))
  scenery = require("Fight/Hud/scenery").New(this)
  window.Press(strike, press, "empty")
  window.OnKey(strike, CS.Key.Enter, press)
  window.PressSwitch(lamp.place, function()
    if answer and not switches.byItself and fight.lamp == numbers.lamp.full then
      hand:Swap(not hand.showsSpecials)
    end
  end, "empty")
  window.PressSwitch(corner:Child("ByItself"), switchByItself)
  window.PressSwitch(corner:Child("Faster"), switchPace)
  ways = require("Fight/Hud/ways").New(corner:Child "Pause", "Fight_Help", function() CS.GameTime.timeScale = pace() end)
end

function InitWindow()
  for name, show in pairs(shows) do
    screen[name] = show
  end
  this:Bind("FightUI/HudText", function(number) heads:PopUp(number) end)
end

-- The clock changes its colour at "low" seconds, and ticks from "last" seconds on.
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

-- In a narrow window there is no room beside the clock, so the plate of the target goes below the three buttons.
local wide = 1840
local function resize(width)
  hand:Resize(width)
  scenery:Resize()
  targetBar.Transform.LocalPosition = width > wide and CS.Vector3(-800, -18, 0) or CS.Vector3(-448, -150, 0)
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
