-- The window for a fight with the pad. It sets the functions of Fight/screen.lua that Fight/pad.lua calls,
-- and tells the stick where to appear.

local bars = require "Fight/Hud/bars"
local health = require "Fight/Hud/health"
local names = require "Fight/Hud/names"
local numbers = require "Fight/numbers"
local screen = require "Fight/screen"
local sound = require "Common/sound"
local text = require "Common/text"
local window = require "Common/window"

local owner = this.Owner
local friends, corner, right, top = owner:Child("Friends"), owner:Child("Corner"), owner:Child("Right"), owner:Child("Time")
local player, targetBar = friends:Child("Player"), corner:Child("Meant")

local stickSize = 280
local lighting, sitting = 1.3, 1.4 -- seconds before the result card: the lamps light up, or the friends sit down
local holding = 0.25 -- seconds until holding down the large button repeats the blow

local fight, heads, lamp, banner, scenery, ways
local pressedAt -- when the large button was pressed

local function showCalls()
  local state = fight.lamp == numbers.lamp.full and "-ready" or "-waiting"
  for number, person in ipairs(fight.helpers) do
    right:Child(number):Get(CS.SpriteWidget).spriteName = "call-" .. person.name .. state
  end
end

-- The functions that Fight/pad.lua calls --

local shows = {}

function shows.Begin(newFight, _, camera)
  fight = newFight
  heads:Begin(camera)
  scenery:Begin(camera)
  ways.Prepare()
  heads:Stand(fight.friends, false)
  bars.Show(player, fight.friends[1])
  lamp:Show(fight.lamp)
  showCalls()
end

function shows.Foes(foes)
  heads:Stand(foes, true)
  for _, foe in ipairs(foes) do
    heads.known[foe].place:Child("Count").Active = false
  end
  window.Write(top:Child("Wave/Text"), text("Fight_Wave", fight.wave, #fight.waves))
end

-- Announces that a foe will strike.
function shows.Sign(foe, on)
  local head = heads.known[foe]
  if head then
    head.place:Child("Count").Active = on
    if on then
      heads:Act(foe)
      sound "count-zero"
    end
  end
end

-- Whether any of the foes is still standing.
local function stands(foes)
  for _, foe in ipairs(foes) do
    if foe.hp > 0 then
      return true
    end
  end
  return false
end

function shows.Hit(hit, blow)
  local who, isLast = hit.target, blow >= #hit.hurts
  local left = heads:Hurt(who, hit.hurts[blow] or 0, isLast and who.hp)
  if who.kind then
    targetBar.Active = true
    bars.Show(targetBar, who)
    heads:MarkTargets({ who }, {})
  end
  health.Change(who.kind and targetBar or player, left, who.full)
  if isLast and hit.falls then
    heads:MarkTargets({}, {})
    heads:Fall(who)
    targetBar.Active = false
    local isWon = who.kind and fight.wave == #fight.waves and not stands(fight.foes)
    if isWon then
      sound "last-blow"
    end
    if isWon or who.person then
      corner:Child("Pause").Active = false -- A pause would end the slow motion of the last blow.
    end
  end
end

function shows.Heal(heal)
  health.Change(player, heal.target.hp, heal.target.full)
end

function shows.Light(count)
  local wasFull = lamp:IsFull()
  while lamp.steps < count do
    lamp:Light()
  end
  if count < lamp.steps then
    lamp:Spend()
  elseif lamp:IsFull() and not wasFull then
    banner:Tell("News", text "Fight_LampIsFull")
  end
  showCalls()
end

function shows.Play(turn)
  banner:Tell("News", text("Fight_Comes", names.Of(turn.choice.by)))
  banner:Tell("Skill", names.Skill(turn.choice.skill))
  sound "call-fourth"
end

function shows.Breath(foe, on)
  heads:Breathe(foe, on)
  banner:Tell("Breath", text(on and "Fight_Breath" or "Fight_BreathBroken"))
end

function shows.End(won, reason, done)
  for _, name in ipairs { "Friends", "Time", "Corner", "Banner", "Heads", "Right" } do
    owner:Child(name).Active = false
  end
  if won then
    scenery:Light()
  end
  this:DelayInvokeInSeconds(won and lighting or sitting, function() ways.End(won, reason, done) end)
end

-- The window itself --

local function press(input)
  CS.PadInputManager.Instance:AddUICmd(input, CS.PadInputManager.Instance:Dir())
end

function SetupWindow()
  scenery = require("Fight/Hud/scenery").New(this)
  heads = require("Fight/Hud/heads").New(this, owner:Child("Heads"), function(on) scenery:Breathe(on) end)
  banner = require("Fight/Hud/banner").New(this, owner:Child("Banner"))
  lamp = require("Fight/Hud/lamp").New(friends:Child("Lamp"))
  window.Press(right:Child("Strike"), function() press(CS.InputCmdEnum.InputTap) end, "empty")
  CS.EventListener.Get(right:Child("Strike")).onPress = function(_, down) pressedAt = down and CS.GameTime.time or nil end
  for number = 1, 3 do
    window.Press(right:Child(number), function() fight.Call(number) end, "empty")
    window.OnKey(right:Child(number), CS.Key["Digit" .. number], function() fight.Call(number) end)
  end
  ways = require("Fight/Hud/ways").New(corner:Child "Pause", "Fight_HelpPad", function() end)
end

function InitWindow()
  CS.UIKeyWalk.Rest(owner)
  for name, show in pairs(shows) do
    screen[name] = show
  end
  this:Bind("FightUI/HudText", function(number) heads:PopUp(number) end)
end

-- Moves the stick to its place in the window whenever the screen changes. The picture takes its
-- new shape a little later than the screen.
local lastWidth, lastHeight, lastShape
local function placeStick()
  local shape = CS.UIBaseProcess.AdaptedAspect
  if lastWidth == CS.Screen.Width and lastHeight == CS.Screen.Height and lastShape == shape then
    return
  end
  lastWidth, lastHeight, lastShape = CS.Screen.Width, CS.Screen.Height, shape
  scenery:Resize()
  local point, size = CS.UIBaseProcess.Instance:TransUIPointAndSize(owner:Child("Left/Stick").Transform, stickSize, CS.Vector2.Zero, CS.Vector2.Zero)
  CS.PadInputManager.Instance.Owner:Child("Joystick"):Get(CS.PadInputJoystick):OnSizeUpdate(point, size)
end

local seconds
function UpdateWindow()
  if CS.PadInputManager.Instance then
    placeStick()
    if pressedAt and CS.GameTime.time - pressedAt > holding then
      press(CS.InputCmdEnum.InputHoldStart)
    end
  end
  if not CS.Application.HasFocus then
    ways:Ask()
  end
  local left = fight and math.ceil(fight.left or numbers.clock)
  if left ~= seconds then
    seconds = left
    window.Write(top:Child("Clock/Left"), ("%d:%02d"):format(left // 60, left % 60))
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
