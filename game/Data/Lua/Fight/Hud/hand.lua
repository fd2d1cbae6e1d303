-- The player's hand: its cards rise, glow, are chosen or refused, and fly into the lamp. Which
-- cards go together is up to the rules.
local motion = require "Common/motion"
local routine = require "Common/routine"
local sound = require "Common/sound"
local steps = require "Fight/steps"
local text = require "Common/text"
local variants = require "Common/variants"
local window = require "Common/window"

local hand = {}
hand.__index = hand

-- How the cards lie: their size, the distance between them, and the angle from one to the next.
local few = { size = 0.8, apart = 184, turn = 2.2 }
local many = { size = 0.7, apart = 164, turn = 2.2 }
local specials = { size = 0.8, apart = 212, turn = 3 }

local left, right = 310, 434 -- the width that the lamp and the button take
local height = 336
local lift = 44
local below = -330

-- "place" has the children Tray/Lying, Tray/Chosen and Flight. onChange() is called whenever the choice changes, press()
-- when the player presses Enter on a card that can't be chosen, as if the button "Strike" had been pressed.
function hand.New(script, place, onChange, press)
  return setmetatable({
    script = script, place = place, onChange = onChange, press = press, width = 1920,
    cards = {}, specials = {}, flying = {}, idle = {}, chosen = {},
  }, hand)
end

function hand:Begin(fight)
  self.fight = fight
end

-- Cards and specials --

function hand:shown()
  return self.showsSpecials and self.specials or self.cards
end

local function fan(self)
  return self.showsSpecials and specials or #self.cards > 6 and many or few
end

function hand:make(person, friend)
  local card = table.remove(self.idle)
  if not card then
    card = { info = CS.UIActorCardButtonInfo() }
    card.place = window.Add("Window/FightRound/Card", self.place:Child("Tray/Lying"))
    card.info.btn = card.place
    card.info:InitEffect(self.place:Get(CS.Panel).depth)
    card.info:ClearBtnInfo()
    window.Press(card.place, function() self:Touch(card) end, "empty")
    -- Enter touches a card. If the choice can be played, Enter on a chosen card, or on one that can't be added, presses "Strike".
    window.OnKey(card.place, CS.Key.Enter, function()
      if self:Chosen().choice and (card.isChosen or not self:joins(card)) then
        self.press()
      else
        self:Touch(card)
      end
    end)
  end
  card.person, card.friend, card.isChosen, card.answersFrom = person, friend, false, 0
  card.info.cardLua = { actorID = person.id }
  card.place.Name = friend and person.name .. "-special" or person.name
  card.place:SetParent(self.place:Child("Tray/Lying"))
  card.place:Child("Picture"):Get(CS.SpriteWidget).spriteName = card.place.Name
  window.Write(card.place:Child("Name"), text("skills_" .. (friend and person.lamp or person.one).id .. "_name"))
  card.place.Transform.LocalPosition = CS.Vector3(0, below, 0)
  card.info:SetBtnActive(true)
  card.place:Get(CS.BoxCollider2D).Enabled = true
  return card
end

function hand:give(card)
  card.info:ClearBtnInfo()
  card.place.Name = "idle"
  table.insert(self.idle, card)
end

-- Updates the cards to the hand of the rules. Returns the new ones.
function hand:sort()
  local wanted, kept, new = {}, {}, {}
  for _, person in ipairs(self.fight.hand) do
    wanted[person] = (wanted[person] or 0) + 1
  end
  for _, card in ipairs(self.cards) do
    if (wanted[card.person] or 0) > 0 then
      wanted[card.person] = wanted[card.person] - 1
      table.insert(kept, card)
    else
      self:give(card)
    end
  end
  for _, person in ipairs(self.fight.hand) do
    if wanted[person] > 0 then
      wanted[person] = wanted[person] - 1
      local card = self:make(person)
      table.insert(kept, card)
      table.insert(new, card)
    end
  end
  self.cards = kept
  return new
end

-- Positions --

function hand:lay(seconds)
  local cards, layout = self:shown(), fan(self)
  local lean = height * layout.size * math.sin(math.rad(layout.turn * (#cards - 1) / 2)) -- the outermost cards lean towards the lamp and the button
  local room = (self.width - left - right - 240 * layout.size - 2 * lean) / math.max(#cards - 1, 1)
  local apart, middle = math.min(layout.apart, room), (left - right) / 2
  for i, card in ipairs(cards) do
    local off = i - (#cards + 1) / 2
    local angle = layout.turn * off * (card.isChosen and 1 / 3 or 1)
    local foot = 5 - 3 * off * off + (card.isChosen and lift or 0)
    local half = height / 2 * layout.size
    local x, y = middle + apart * off + half * math.sin(math.rad(angle)), foot + half * math.cos(math.rad(angle))
    card.info.baseX, card.info.baseY = x, y
    local more = { after = math.max((card.rises or 0) - steps.now, 0) }
    motion.Move(card.place, x, y, seconds, more)
    motion.Turn(card.place, -angle, seconds, more)
    motion.Grow(card.place, layout.size, seconds, more)
  end
end

-- Adapts the hand to a new width of the window, and also the cards that are flying.
function hand:Resize(width)
  self.width = width
  if self.fight then
    self:lay(0.12)
  end
  for card in pairs(self.flying) do
    self:fly(card)
  end
end

-- Lets cards rise one after the other.
function hand:rise(cards)
  local started = steps.now
  for i, card in ipairs(cards) do
    card.rises = started + 0.04 * (i - 1)
    card.answersFrom = card.rises + 0.3
    card.place.Transform.LocalPosition = CS.Vector3(card.info.baseX, below, 0)
    card.place.Transform.LocalEuler = CS.Vector3.Zero
    card.place.Transform.LocalScale = CS.Vector3(few.size, few.size, 1)
  end
  self:lay(0.3)
  self:glow()
  routine.Start(self.script, function(wait)
    for _ = 1, #cards do
      sound "card-deal"
      wait(0.04)
    end
  end)
end

-- Lets new cards rise while the others make room; or first shows the specials instead.
function hand:Deal(withSpecials)
  local hadSpecials = self:show(false)
  local new = self:sort()
  if withSpecials then
    self:show(true)
  end
  self:lay(0)
  self:rise((withSpecials or hadSpecials) and self:shown() or new)
end

-- Returns the owners of the chosen cards, as a set.
function hand:Owners()
  local owners = {}
  for _, card in ipairs(self.chosen) do
    owners[card.person] = true
  end
  return owners
end

-- Returns another card of the same person that isn't chosen.
function hand:Like(card)
  for _, other in ipairs(self:shown()) do
    if other ~= card and not other.isChosen and other.person == card.person then
      return other
    end
  end
end

-- Shows a new player which card to touch: one that can be played, best one of two alike, or the one that is still missing.
function hand:Guide(on)
  if self.guided then
    self.guided.info:ClearGuideLock()
    self.guided = nil
  end
  local first = self.chosen[1]
  for _, card in ipairs(on and self:shown() or {}) do
    if not card.isChosen and self:joins(card) then
      self.guided = self.guided or card
      if first and card.person == first.person or not first and self:Like(card) then
        self.guided = card
        break
      end
    end
  end
  if self.guided then
    self.guided.info:SetGuideLock(false)
  end
end

-- Shows the specials instead of the cards, or the cards again. Returns false if nothing has changed.
function hand:show(on)
  if (self.showsSpecials or false) == on then
    return false
  end
  self:drop()
  for _, card in ipairs(self:shown()) do
    card.info:SetBtnActive(false)
  end
  self.showsSpecials = on
  for _, card in ipairs(self.specials) do
    self:give(card)
  end
  self.specials = {}
  for _, friend in ipairs(on and self.fight.friends or {}) do
    table.insert(self.specials, self:make(friend.person, friend))
  end
  for _, card in ipairs(self:shown()) do
    card.info:SetBtnActive(true)
  end
  return true
end

function hand:Swap(on)
  if self:show(on) then
    self:lay(0)
    self:rise(self:shown())
    self.onChange()
  end
end

-- Returns the seconds until all cards can be touched.
function hand:UntilReady()
  local last = 0
  for _, card in ipairs(self:shown()) do
    last = math.max(last, card.answersFrom)
  end
  return math.max(last - steps.now, 0)
end

-- Choosing --

-- Lets the cards be touched, or no longer.
function hand:Open(on)
  self.isOpen = on
  self.refused = nil
  self:glow()
  if on then
    self:offer()
  end
end

-- Moves the mark of players who use the keyboard to the first card, unless it is on a card already.
function hand:offer()
  local cards = self:shown()
  for _, card in ipairs(cards) do
    if card.place == CS.EventCamera.selectedObject then
      return
    end
  end
  if cards[1] then
    CS.UIKeyWalk.Offer(cards[1].place)
  end
end

local function people(cards)
  local list = {}
  for i, card in ipairs(cards) do
    list[i] = card.person
  end
  return list
end

function hand:call()
  for _, choice in ipairs(self.fight:Choices()) do
    if choice.isCall then
      return choice
    end
  end
end

-- Whether a card can be added to the chosen ones.
function hand:joins(card)
  if card.friend or #self.chosen == 0 then
    return #self.chosen == 0
  end
  local all = people(self.chosen)
  table.insert(all, card.person)
  if #all == 2 and all[1] ~= all[2] then
    return self:call() ~= nil
  end
  return self.fight:Choice(all) ~= nil
end

-- Describes what is chosen: its kind, the skill and who uses it, and the choice itself if it can be played.
function hand:Chosen()
  local first, second = self.chosen[1], self.chosen[2]
  if not first then
    return { kind = "Fight_YourTurn" }
  elseif first.friend then
    local choice = self.fight:Special(first.friend)
    return { kind = "Fight_FullLamp", skill = first.person.lamp, by = first.person, choice = choice }
  end
  local choice = self.fight:Choice(people(self.chosen))
  if second and first.person ~= second.person then
    return { kind = "Fight_OneOfEach", skill = self.fight.onCall.call, by = self.fight.onCall, choice = choice }
  end
  return { kind = second and "Fight_TwoCards" or "Fight_OneCard", skill = choice.skill, by = choice.by.person, choice = choice }
end

-- Sets the effects that show whether a card can be played, is like the chosen one, or completes the chosen ones.
function hand:glow()
  local first = self.chosen[1]
  for _, card in ipairs(self:shown()) do
    local joins = not card.isChosen and self:joins(card)
    local info = card.info
    info:SetEffectActive(CS.CardUIEffect.SHOW, self.isOpen and not first or false)
    info:SetEffectActive(CS.CardUIEffect.LINK1, joins and first ~= nil and first.person == card.person)
    info:SetEffectActive(CS.CardUIEffect.LINK2, joins and first ~= nil and first.person ~= card.person)
    card.place:Child("Refused").Active = first ~= nil and not card.friend and not card.isChosen and not joins
  end
end

function hand:mark(card, on)
  card.isChosen = on
  card.place:SetParent(self.place:Child(on and "Tray/Chosen" or "Tray/Lying"))
  card.place:Child("Chosen").Active = on
  CS.UIWindowHelp.HandleObjectAttached(card.place)
  if on then
    table.insert(self.chosen, card)
    card.info:ActiveCard(1)
    sound("card-choose-" .. math.min(#self.chosen, variants["card-choose"]))
  else
    card.info:SetEffectActive(CS.CardUIEffect.ACTIVE, false)
    for i, other in ipairs(self.chosen) do
      if other == card then
        table.remove(self.chosen, i)
      end
    end
  end
end

-- Puts all chosen cards back.
function hand:drop()
  while self.chosen[1] do
    self:mark(self.chosen[1], false)
  end
end

function hand:changed()
  self:lay(0.12)
  self:glow()
  self.onChange()
end

function hand:Drop()
  if self.chosen[1] then
    self:drop()
    self:changed()
  end
end

function hand:Touch(card)
  -- The second click of a double click doesn't put it back.
  if not self.isOpen or steps.now < card.answersFrom or CS.EventCamera.isSecondClick then
    return
  end
  local refused = self.refused
  self.refused = nil
  if card.isChosen then
    self:mark(card, false)
    sound "back"
  elseif self:joins(card) then
    self:mark(card, true)
  elseif card.friend or refused == card then
    self:drop()
    self:mark(card, true)
  else
    self.refused = card
    self:shake(card)
    return
  end
  self:changed()
end

function hand:shake(card)
  sound "card-refuse"
  local x, y = card.info.baseX, card.info.baseY
  routine.Start(self.script, function(wait)
    for _, off in ipairs { 6, -6, 6, 0 } do
      motion.Move(card.place, x + off, y, 0.05)
      wait(0.05)
    end
  end)
end

-- Chooses the cards of a choice, as the player would.
function hand:Choose(choice)
  self:Swap(choice.isSpecial or false)
  self:drop()
  local wanted = { table.unpack(choice.cards) }
  for _, card in ipairs(self:shown()) do
    for i, person in ipairs(wanted) do
      if person == card.person then
        table.remove(wanted, i)
        self:mark(card, true)
        break
      end
    end
    if card.friend and card.friend == choice.by then
      self:mark(card, true)
    end
  end
  self:changed()
end

-- Playing --

function hand:fly(card)
  motion.Move(card.place, 158 - self.width / 2, 158, 0.35)
end

-- Lets the chosen cards fly into the lamp, and the others sink. arrived(isLast) is called for each card.
function hand:Play(arrived)
  self:Open(false)
  local laid = self.chosen
  self.chosen = {}
  for _, card in ipairs(laid) do
    for _, cards in ipairs { self.cards, self.specials } do
      for i = #cards, 1, -1 do
        if cards[i] == card then
          table.remove(cards, i)
        end
      end
    end
    card.isChosen = false
    card.place:Child("Chosen").Active = false
    card.info:SetEffectActive(CS.CardUIEffect.ACTIVE, false)
    card.place:SetParent(self.place:Child("Flight"))
    card.place:Get(CS.BoxCollider2D).Enabled = false
    self.flying[card] = true
  end
  for _, card in ipairs(self:shown()) do
    card.place:Child("Refused").Active = false
    motion.Move(card.place, card.info.baseX, below, 0.25)
  end
  sound "card-lay"
  routine.Start(self.script, function(wait)
    for i, card in ipairs(laid) do
      self:fly(card)
      motion.Turn(card.place, 30, 0.35)
      motion.Grow(card.place, 0.2, 0.35)
      routine.Start(self.script, function(waitInFlight)
        waitInFlight(0.35)
        self.flying[card] = nil
        card.info:DisActiveCard(0.25)
        self:give(card)
        arrived(i == #laid)
      end)
      wait(0.08)
    end
  end)
end

return hand
