-- Everything that follows somebody in a fight: the counts and health of foes, numbers that pop up, a speech bubble, and
-- rings under the targets of a choice.
local health = require "Fight/Hud/health"
local motion = require "Common/motion"
local numbers = require "Fight/numbers"
local routine = require "Common/routine"
local rules = require "Fight/rules"
local sound = require "Common/sound"
local text = require "Common/text"
local window = require "Common/window"

local heads = {}
heads.__index = heads

local air = 0.05 -- in units, between a head and its sign
local signTop = 146 -- the height of a foe's sign
local wordOver = 175 -- the middle of a word above it
local highest = 185 -- the highest position of a sign: it and the word above it don't cover the plates at the upper edge

-- onBreath(on) is called with true when a foe draws a deep breath, and with false when the breath is over.
function heads.New(script, place, onBreath)
  return setmetatable({ script = script, place = place, onBreath = onBreath, known = {}, idle = {}, popUps = {}, things = {}, ringCount = 0 }, heads)
end

function heads:Begin(camera)
  self.camera = camera
  -- Created now, so that there is no delay at the first blow.
  for _, template in ipairs { "Rays", "Breath" } do
    self:thing(template).Active = false
  end
end

local function height(actor)
  local foe = numbers.foes[actor.m_gameInfo.ActorID]
  return (foe and foe.tall or actor.m_gameInfo.m_configHitH) + air
end

-- Returns the visible figure, which moves more smoothly than the logic.
local function picture(actor)
  return actor.m_visual:GetVisualObject().m_visualObject
end

function heads:follow(place, actor, off)
  local follower = place:Get(CS.UIFollowTarget)
  follower:Init(picture(actor), self.camera, CS.UIBaseProcess.Instance:GetCamera(), CS.Vector3(0, off, 0))
  follower.highest = highest
end

-- Foes and friends --

-- Sets who of a side is standing. Foes get a sign.
function heads:Stand(list, areFoes)
  for who, head in pairs(self.known) do
    if head.isFoe == areFoes then
      self:Fall(who)
    end
  end
  for _, who in ipairs(list) do
    local head = { isFoe = areFoes, hp = who.hp }
    self.known[who] = head
    self:textsOf(who.actor)
    if areFoes then
      head.place = table.remove(self.idle) or window.Add("Window/FightRound/Head", self.place:Child("Signs"))
      head.place.Active = true
      self:follow(head.place, who.actor, height(who.actor))
      health.Show(head.place:Child("Health"), who.hp, who.full)
      self:Count(who, who.count)
      local sign = head.place:Child("Count")
      sign.Transform.LocalScale = CS.Vector3(0, 0, 1)
      motion.Grow(sign, 1, 0.2, { after = 0.8 }) -- when they have run into the picture
    end
  end
end

-- Removes everything that belongs to somebody who has fallen.
function heads:Fall(who)
  local head = self.known[who]
  self.known[who] = nil
  if head and head.place then
    self:Breathe(who, false)
    head.place.Active = false
    table.insert(self.idle, head.place)
  end
end

local function sign(who, count)
  if rules.Breathes(who) and count <= 2 then
    return "count-sign-breath"
  elseif who.dazed then
    return "count-sign-dazed"
  end
  return count <= 1 and "count-sign-next" or "count-sign"
end

function heads:Count(who, count)
  local head = self.known[who]
  if not head or not head.place then
    return
  end
  head.count = count
  self:Breathe(who, rules.Breathes(who) and count == 1)
  local place = head.place:Child("Count")
  place:Get(CS.SpriteWidget).spriteName = sign(who, count)
  window.Write(place:Child("Number"), tostring(math.max(count, 0)))
  head.place:Child("Dazed").Active = who.dazed or false
  head.place:Child("Tossed").Active = who.tossed or false
end

-- At the end of a turn: counts down all numbers by one.
function heads:CountDown()
  for who, head in pairs(self.known) do
    if head.place then
      self:Count(who, head.count - 1)
      local number = head.place:Child("Count/Number")
      number.Transform.LocalPosition = CS.Vector3(0, 38, 0)
      motion.Move(number, 0, 8, 0.2)
    end
  end
end

-- Shows that a foe acts now.
function heads:Act(who)
  local head = self.known[who]
  if head and head.place then
    self:Breathe(who, false)
    local place = head.place:Child("Count")
    place:Get(CS.SpriteWidget).spriteName = "count-sign-strike"
    window.Write(place:Child("Number"), "")
    place.Transform.LocalScale = CS.Vector3(1.5, 1.5, 1)
    motion.Grow(place, 1, 0.2)
  end
end

-- Shows a blow, or healing as a negative number. "left" is the final health and known with the last blow only; until
-- then at least 1 shows. Returns the health that shows.
function heads:Hurt(who, points, left)
  local head = self.known[who]
  if not head then
    return left or who.hp
  end
  head.hp = left or math.max(math.min(head.hp - points, who.full), 1)
  if head.place then
    health.Change(head.place:Child("Health"), head.hp, who.full)
  end
  return head.hp
end

-- Numbers and words --

function heads:textsOf(actor)
  local id = actor:GetUniqueID()
  local texts = self.popUps[id]
  if not texts then
    local place = window.Add("Window/FightRound/Numbers", self.place:Child("Numbers"))
    texts = { damage = place:Child("Damage"):Get(CS.HUDText), words = place:Child("Words"):Get(CS.HUDText) }
    texts.damage.ambigiousFont = CS.ResourceManager.Instance:GetUIFont("Number")
    texts.damage:Init(8, place.Transform)
    texts.words:Init(4, place.Transform)
    self.popUps[id] = texts
  end
  self:follow(texts.damage, actor, height(actor))
  self:follow(texts.words, actor, height(actor))
  return texts
end

-- Returns the offset of a number from a head. If it would cover the speech bubble, it moves above it.
function heads:free(texts, off, size)
  local speech, follower = self.speech, texts:Get(CS.UIFollowTarget)
  if speech and speech.bubble.Active then
    local head = follower:RefreshUIPosition(follower:GetTargetPosition())
    local bubble = speech.bubble.Parent.Transform.LocalPosition + speech.bubble.Transform.LocalPosition - head
    local apart = speech.high / 2 + 0.4 * size -- digits are lower than their font
    if math.abs(bubble.X - off.X) < speech.wide / 2 + size and math.abs(bubble.Y - off.Y) < apart then
      return CS.Vector3(off.X, bubble.Y + apart, 0)
    end
  end
  return off
end

local fresh = 0.5 -- seconds in which two numbers count as simultaneous
local digit = 0.6 -- the width of a digit, as a share of the font size
local plates = { wide = 128, low = 376 } -- half the width of the clock and the wave sign, and the height at which they end

-- Moves a number higher if it would touch a simultaneous one of a neighbour: the two would read as one. Over a tall foe
-- in the middle, it moves aside: the clock and the wave sign would cover it.
function heads:apart(texts, off, points, size)
  local follower, now = texts:Get(CS.UIFollowTarget), CS.GameTime.time
  local at, half = follower:RefreshUIPosition(follower:GetTargetPosition()) + off, digit * size * #tostring(points) / 2
  local last = self.last
  if last and last.texts ~= texts and now - last.time < fresh
    and math.abs(last.at.X - at.X) < last.half + half and math.abs(last.at.Y - at.Y) < 0.8 * size then
    local higher = last.at.Y + 0.8 * size - at.Y
    at, off = at + CS.Vector3(0, higher, 0), off + CS.Vector3(0, higher, 0)
  end
  if at.Y + 0.4 * size > plates.low and math.abs(at.X) < plates.wide + half then
    local aside = (at.X < 0 and -1 or 1) * (plates.wide + half) - at.X
    at, off = at + CS.Vector3(aside, 0, 0), off + CS.Vector3(aside, 0, 0)
  end
  self.last = { texts = texts, time = now, at = at, half = half }
  return off
end

-- Shows damage above the head, and above the sign of a foe, so that it covers no face and no flash outshines it. A word
-- of the same blow stays below it.
function heads:damage(actor, points, isLucky)
  local popUp, size = self:textsOf(actor), isLucky and 160 or 106
  local above = numbers.foes[actor.m_gameInfo.ActorID] and signTop + 40 or 50
  if popUp.worded == CS.GameTime.time then
    above = wordOver + 30 + 0.4 * size
  end
  local off = CS.Vector3(CS.Chance.Below(80) - 40, above + CS.Chance.Below(30), 0)
  local texts = popUp.damage
  off = self:apart(texts, self:free(texts, off, size), points, size)
  texts:Add(tostring(points), CS.Color.White, off, size, true, true)
end

local seaGlass, lampWhite = CS.Color(0.5, 0.72, 0.745, 1), CS.Color(1, 0.965, 0.875, 1)

function heads:healing(actor, points)
  local texts = self:textsOf(actor).words
  texts:Add("+" .. points, seaGlass, self:free(texts, CS.Vector3(0, 30, 0), 64), 64, true, false)
end

-- Shows a number of "FightUI/HudText". If a blow hits both kinds of armour, there is one number for each.
function heads:PopUp(number)
  if not number or number.val == 0 and not number.showZero then
    return
  elseif number.val > 0 then
    self:healing(number.actorProcess, number.val)
  else
    self:damage(number.actorProcess, -number.val, number.critical)
  end
end

-- Shows a word. Above a foe it stays where the blow has landed, as the number does: if it followed a foe that is thrown
-- into the air, it would cross the number.
function heads:Word(who, key)
  local popUp = self:textsOf(who.actor)
  popUp.words:Add(text(key), lampWhite, CS.Vector3(0, who.kind and wordOver or 110, 0), 0, true, who.kind ~= nil)
  popUp.worded = CS.GameTime.time
end

-- Speech --

-- Returns the offset of a speech bubble from a head, beside it by "aside" if there is room. It keeps clear of the
-- edges, the friends' names on the left, and the clock and the three buttons at the top.
local function fit(camera, at, aside, over, wide, high)
  local y = math.min(at.Y + over + high / 2, 530 - high / 2)
  local room = 540 * camera.Aspect
  local from, to = 200 - room, room - 10
  if y + high / 2 > 370 then
    from, to = 136, room - 410
  end
  local x = math.max(math.min(at.X + aside, to - wide / 2), from + wide / 2)
  return CS.Vector3(x - at.X, y - at.Y, 0)
end

-- Somebody who stands nearer to the middle of the stage than this, in units, has run up to a target.
local runLine = 1.2

-- Returns the side to which a bubble opens, 1 for the right: towards the free middle. If somebody has run up to a
-- target, it opens away from the target, where numbers pop up.
local function sideOf(who)
  local x = picture(who.actor).Position.X
  if who.kind then
    return x > runLine and -1 or 1
  end
  return x < -runLine and 1 or -1
end

-- Lets the bubble grow from its tail, which points to the head.
local function turn(speech, side)
  local bubble = speech.bubble
  speech.side = side
  bubble:Get(CS.SpriteWidget).flip = side < 0 and CS.SpriteFlip.X or CS.SpriteFlip.None
  bubble:Child("Text"):Get(CS.Label).leftAnchor.absolute = side < 0 and 40 or 52
  bubble.Transform.LocalScale = CS.Vector3(0.6, 0.6, 1)
  motion.Grow(bubble, 1, 0.15)
end

-- Shows a speech bubble. There is only one: a new one replaces it.
function heads:Say(who, words)
  local bubble, head = self.place:Child "Speech/Bubble", self.known[who]
  bubble.Active = true
  self:follow(bubble.Parent, who.actor, height(who.actor))
  bubble.Parent:Get(CS.UIFollowTarget).target = nil -- Update moves it
  local high = window.Speak(bubble, words)
  local wide = math.ceil(bubble:Child("Text"):Get(CS.Label).printedSize.X) + 96
  bubble:Get(CS.SpriteWidget).width = wide
  self.speech = { who = who, bubble = bubble, over = head and head.place and signTop or 20, wide = wide, high = high }
  self:Update()
  self.said = (self.said or 0) + 1
  local said = self.said
  routine.Start(self.script, function(wait)
    wait(1.8)
    if said == self.said then
      bubble.Active, self.speech = false, nil
    end
  end)
end

-- Called in each frame: the bubble follows the speaker as far as there is room, but not into the air. It hides while
-- the speaker is out of the picture.
function heads:Update()
  local speech = self.speech
  if speech then
    local side = sideOf(speech.who)
    if side ~= speech.side then
      turn(speech, side)
    end
    local foot = picture(speech.who.actor).Position
    local at = speech.bubble.Parent:Get(CS.UIFollowTarget):RefreshUIPosition(CS.Vector3(foot.X, 0, foot.Z))
    speech.bubble.Active = math.abs(at.X) < 540 * self.camera.Aspect
    speech.bubble.Transform.LocalPosition = fit(self.camera, at, side * (speech.wide / 2 - 40), speech.over, speech.wide, speech.high)
  end
end

-- In the scene --

-- Returns an object of the scene that is created once and used again.
function heads:thing(template, number)
  local name = template .. (number or "")
  local thing = self.things[name]
  if not thing then
    thing = CS.ResourceManager.Instance:InstantiateTemplate("Window/FightRound/" .. template, CS.Vector3.Zero, CS.Quaternion.Identity)
    self.things[name] = thing
  end
  thing.Active = true
  return thing
end

-- Shows a flash where a blow has landed.
function heads:Flash(who)
  local rays = self:thing "Rays"
  rays.Transform.Position = who.actor.LogicTransform.Position + CS.Vector3(0, height(who.actor) / 2, 0)
  self.script:DelayInvokeInScaledSeconds(0.12, function() rays.Active = false end)
end

-- The position of the mouth of somebody who looks to the left.
local mouth = CS.Vector3(0.15, 2.1, 0)

-- Shows or ends the deep breath that a bell draws one turn before it strikes.
function heads:Breathe(who, on)
  if on == (self.breathing == who) then
    return
  end
  self.breathing = on and who or nil
  local air = self:thing "Breath"
  air.Active = on
  self.onBreath(on)
  local head = self.known[who]
  if head and head.place then
    motion.Grow(head.place:Child "Count", on and 1.3 or 1, 0.2)
  end
  if on then
    air:SetParent(picture(who.actor).Owner)
    air.Transform.LocalPosition = mouth
    sound "bell-breath"
  end
end

local glow, usual = CS.Color(0.16, 0.13, 0.06, 0), CS.Color(0, 0, 0, 0)

-- Brightens the people whose cards are chosen.
function heads:Light(people)
  for who in pairs(self.known) do
    if who.person then
      who.actor.m_visual:SetActorColor(people[who.person] and glow or usual)
    end
  end
end

-- Puts rings under those whom a choice will hit or heal.
function heads:MarkTargets(foes, friends)
  local count = 0
  for _, side in ipairs { foes, friends } do
    for _, who in ipairs(side) do
      local head = self.known[who]
      if head then
        count = count + 1
        local ring = self:thing("Ring", count)
        ring:SetParent(picture(who.actor).Owner)
        ring.Transform.LocalPosition = CS.Vector3.Zero
        ring:Child("Foe").Active, ring:Child("Friend").Active = head.isFoe, not head.isFoe
      end
    end
  end
  for i = count + 1, self.ringCount do
    self.things["Ring" .. i].Active = false
  end
  self.ringCount = math.max(count, self.ringCount)
end

function heads:End()
  for _, thing in pairs(self.things) do
    if thing:IsAlive() then
      thing:Destroy()
    end
  end
  self.things = {}
end

return heads
