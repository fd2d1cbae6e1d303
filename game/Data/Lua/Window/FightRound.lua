-- A fight with cards, as the player sees and touches it. It fills Fight/screen.lua, by which whoever plays the fight out speaks to it.

local health = require "Fight/Hud/health"
local motion = require "Common/motion"
local numbers = require "Fight/numbers"
local rules = require "Fight/rules"
local screen = require "Fight/screen"
local settings = require "Town/settings"
local sound = require "Common/sound"
local stages = require "Town/stages"
local text = require "Common/text"
local window = require "Common/window"

local owner = this.Owner
local top, corner, right = owner:Child("Time"), owner:Child("Corner"), owner:Child("Right/Tray")
local strike, friends, meant = right:Child("Strike"), owner:Child("Friends"), corner:Child("Meant")
local ground = owner:Child("Low/Tray/Ground"):Get(CS.SpriteWidget)
local trays = { owner:Child("Low/Tray"), owner:Child("Left/Tray"), right, owner:Child("Hand/Tray") }

-- How far the lower pieces sink while blows fall.
local deep = -340

local fight, hand, lamp, heads
local answer -- what the player's choice is told to
local isPaused = false

local chosen = this:GetData("config/gamePreferences").fight or {} -- "byItself", "faster": they stay on for the next fight

local function Name(who)
  return text(who.kind and "creatures_" .. who.kind.name .. "_name" or "lamplighters_" .. who.person.name .. "_name")
end

local function SkillName(skill)
  return text("skills_" .. skill.id .. "_name")
end

local function Line(who, moment)
  heads:Say(who, text((who.kind and "creatures_" .. who.kind.name or "lamplighters_" .. who.person.name) .. "_fight_" .. moment))
end

-- The banner opens, stays and goes.
local told = 0
local function Tell(place, words)
  local banner = owner:Child("Banner/" .. place)
  local cloth, label = banner:Child("Cloth"), banner:Child("Cloth/Text"):Get(CS.Label)
  label.text = words
  cloth:Get(CS.SpriteWidget).width = math.max(math.ceil(label.printedSize.X) + 260, 480)
  banner.Active = true
  cloth.Transform.LocalScale = CS.Vector3(0, 1, 1)
  motion.grow(cloth, 1, 0.2)
  told = told + 1
  local number = told
  this:DelayInvokeInScaledSeconds(1, function()
    if number == told then
      banner.Active = false
    end
  end)
end

-- Health --

local rows = {}

local function ShowFriends()
  for place, friend in ipairs(fight.friends) do
    local row = friends:Child(place)
    rows[friend] = row
    row:Child("Face"):Get(CS.SpriteWidget).spriteName = "face-" .. friend.person.name
    window.write(row:Child("Name"), Name(friend))
    health.Show(row, friend.hp, friend.full)
  end
  friends:Child("OnCall"):Get(CS.SpriteWidget).spriteName = "face-" .. fight.onCall.name
  window.write(friends:Child("OnCall/Name"), text("lamplighters_" .. fight.onCall.name .. "_name"))
end

-- Upper right, until the dusk: of those who will be hit, whoever has most health.
local function Meet(foes)
  local most
  for _, foe in ipairs(foes) do
    most = (not most or foe.hp > most.hp) and foe or most
  end
  meant.Active = most ~= nil
  rows[meant] = most
  if most then
    meant:Child("Face"):Get(CS.SpriteWidget).spriteName = "face-" .. most.kind.name
    window.write(meant:Child("Name"), Name(most))
    health.Show(meant, most.hp, most.full)
  end
end

-- Choosing --

-- Small pictures on the button.
local signs = { mira = "lantern", tobo = "bread", ilse = "kite", wren = "drum" }

local function Sign(now)
  if now.kind == "Fight_FullLamp" then
    return "flame"
  end
  return now.by and signs[now.by.name]
end

-- Picture and words stand in the middle of the button together.
local function WriteButton(words, icon)
  local picture, label = strike:Child("Icon"), strike:Child("Text")
  window.write(label, words)
  picture.Active = icon ~= nil
  local aside = 0
  if icon then
    picture:Get(CS.SpriteWidget).spriteName = "icons/" .. icon
    aside = 36
    picture.Transform.LocalPosition = CS.Vector3(aside - label:Get(CS.Label).printedSize.X / 2 - 44, 6, 0)
  end
  label.Transform.LocalPosition = CS.Vector3(aside, 6, 0)
end

-- What the button says, who is meant, and whose cards are chosen.
local function ShowChosen()
  local now = hand:Chosen()
  window.write(right:Child("Kind"), text(now.kind))
  WriteButton(now.skill and SkillName(now.skill) or text "Button_Strike", Sign(now))
  strike:Get(CS.ImageButton).isEnabled = now.choice ~= nil
  local foes, own = {}, {}
  if now.skill then
    foes, own = fight:Targets { skill = now.skill, by = now.by }
    Meet(foes)
  elseif answer then
    Meet {}
  end
  heads:Mean(foes, own)
end

local function Answer(choice)
  local say = answer
  answer = nil
  heads:Mean({}, {})
  say(choice)
end

local function Strike()
  local choice = answer and not chosen.byItself and not isPaused and hand:Chosen().choice
  if choice then
    Answer(choice)
  end
end

-- Its cards lift as well, so that one can learn by watching.
local turn = 0
local function ChooseByItself()
  turn = turn + 1
  local now = turn
  local function later(seconds, f)
    this:DelayInvokeInScaledSeconds(seconds, function()
      if answer and chosen.byItself and now == turn then
        f()
      end
    end)
  end
  later(hand:UntilReady(), function()
    local choice = fight:Best()
    hand:Choose(choice)
    later(0.5, function() Answer(choice) end)
  end)
end

local function Begin()
  hand:Open(not chosen.byItself)
  if chosen.byItself then
    ChooseByItself()
  end
end

-- The three round buttons --

local function Pace()
  return chosen.faster and 2 or 1
end

local function ShowSwitches()
  corner:Child("ByItself"):Get(CS.SpriteWidget).spriteName = chosen.byItself and "by-itself-on" or "by-itself-off"
  corner:Child("Faster"):Get(CS.SpriteWidget).spriteName = chosen.faster and "faster-on" or "faster-off"
  corner:Child("Pause"):Get(CS.SpriteWidget).spriteName = isPaused and "pause-on" or "pause-off"
end

local function Switch(name)
  chosen[name] = not chosen[name]
  settings.Change(function(preferences) preferences.fight = chosen end)
  ShowSwitches()
end

local function SwitchByItself()
  Switch "byItself"
  if answer then
    hand:Drop()
    hand:Swap(false)
    Begin()
  end
end

local function SwitchPace()
  local was = Pace()
  Switch "faster"
  -- A slow last blow stays slow.
  if CS.GameTime.timeScale == was then
    CS.GameTime.timeScale = Pace()
  end
end

-- Leaves for the town or for the same fight once more.
local function Leave(answer)
  if answer == "Again" then
    stages.Again()
  else
    CS.FightBase.Instance:LeaveGameLua "SceneCity"
  end
end

local function Pause(on)
  isPaused = on
  ShowSwitches()
  CS.SceneFight.Instance:PauseGame(on)
  if not on then
    CS.GameTime.timeScale = Pace()
  end
end

local function AskForPause()
  if isPaused or not fight then
    return
  end
  Pause(true)
  window.open("FightPause").m_luaInjector.Sandbox.Show("Fight_Help", function(word)
    Pause(false)
    if word == "leave" then
      stages.Leave()
      Leave "Town"
    end
  end)
end

-- The lower pieces sink and come back together --

local function Sink(on, seconds)
  for _, tray in ipairs(trays) do
    motion.move(tray, 0, on and deep or 0, seconds)
  end
end

-- What whoever plays the fight out can ask for --

local shows = {}

function shows.Begin(its, _, camera)
  fight = its
  hand:Begin(fight)
  heads:Begin(camera)
  heads:Stand(fight.friends, false)
  lamp:Show(fight.lamp)
  ShowFriends()
  ShowSwitches()
  Sink(true, 0)
end

function shows.Foes(foes)
  heads:Stand(foes, true)
  window.write(top:Child("Wave/Text"), text("Fight_Wave", fight.wave, #fight.waves))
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
  Meet {}
  Sink(false, 0.25)
  right:Child("Stack"):Get(CS.SpriteWidget).spriteName = #fight.stack > 0 and "stack" or "stack-empty"
  for friend, row in pairs(rows) do
    if friend.person then
      row:Child("Mood").Active = fight.brisk > 0 and friend.hp > 0
    end
  end
end

function shows.Deal(_, done)
  hand:Deal()
  ShowChosen()
  done()
end

function shows.Choose(say)
  answer = say
  CS.GameTime.timeScale = Pace()
  Begin()
  ShowChosen()
end

function shows.Play(its, done)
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
      Sink(true, 0.25)
      Tell("Skill", SkillName(its.choice.skill))
      done()
    end
  end)
end

function shows.Hit(hit, blow)
  local who, isLast = hit.target, blow >= #hit.hurts
  local left = heads:Hurt(who, hit.hurts[blow] or 0, isLast)
  local row = rows[meant] == who and meant or rows[who]
  if row then
    health.Change(row, left, who.full)
  end
  if not isLast then
    return
  end
  if hit.falls then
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
  heads:Hurt(who, -heal.points, true)
  health.Change(rows[who], who.hp, who.full)
end

function shows.Counts(done)
  Meet {}
  heads:CountDown()
  sound("count-fall", 3)
  this:DelayInvokeInScaledSeconds(0.2, done)
end

local voices = { ["dusk-moth"] = "moth-speaks", ["tin-crab"] = "crab-speaks", ["tide-bell"] = "bell-speaks" }

function shows.Act(act, done)
  heads:Strike(act.foe)
  sound "count-zero"
  sound(voices[act.foe.kind.name], 3)
  Line(act.foe, "special")
  Tell("Skill", SkillName(act.skill))
  this:DelayInvokeInScaledSeconds(0.3, done)
end

function shows.Breath(_, on)
  Tell("Warning", text(on and "Fight_Breath" or "Fight_BreathBroken"))
end

function shows.Wave(number, done)
  sound "wave-arrives"
  local sign = top:Child("Wave")
  sign.Transform.LocalScale = CS.Vector3(1, 0, 1)
  motion.grow(sign, 1, 0.25)
  this:DelayInvokeInScaledSeconds(0.25, done)
end

function shows.End(won, reason, done)
  for _, place in ipairs { "Friends", "Time", "Corner", "Banner", "Heads" } do
    owner:Child(place).Active = false
  end
  window.open("FightResult").m_luaInjector.Sandbox.Show(this:GetData "FightInitInfo" or {}, won, reason, function(answer)
    done(answer)
    Leave(answer)
  end)
end

shows.Pace = Pace

function shows.IsPaused()
  return isPaused
end

-- The window itself --

function SetupWindow()
  hand = require("Fight/Hud/hand").New(this, owner:Child("Hand"), ShowChosen)
  lamp = require("Fight/Hud/lamp").New(owner:Child("Left/Tray/Lamp"))
  heads = require("Fight/Hud/heads").New(this, owner:Child("Heads"))
  window.press(strike, Strike, "empty")
  CS.EventListener.Get(strike).onKey = Strike
  window.press(lamp.place, function()
    if answer and not chosen.byItself and fight.lamp == numbers.lamp.full then
      hand:Swap(not hand.showsSpecials)
    end
  end, "empty")
  window.press(corner:Child("ByItself"), SwitchByItself)
  window.press(corner:Child("Faster"), SwitchPace)
  window.pressOrBack(corner:Child("Pause"), AskForPause)
end

-- Of a blow on armour and magic at once, each part comes by itself.
local function PopUp(number)
  if not number or number.val == 0 and not number.showZero then
    return
  elseif number.val > 0 then
    heads:Healing(number.actorProcess, number.val)
  else
    heads:Damage(number.actorProcess, -number.val, number.critical)
  end
end

function InitWindow()
  for name, show in pairs(shows) do
    screen[name] = show
  end
  this:Bind("FightUI/HudText", PopUp)
end

local seconds
function UpdateWindow()
  if ground.width ~= hand.width then
    hand:Resize(ground.width)
  end
  local left = fight and math.ceil(fight.left or numbers.clock)
  if left ~= seconds then
    seconds = left
    window.write(top:Child("Clock/Left"), ("%d:%02d"):format(left // 60, left % 60))
  end
end

function UninitWindow()
  for name in pairs(shows) do
    screen[name] = nil
  end
  heads:End()
end
