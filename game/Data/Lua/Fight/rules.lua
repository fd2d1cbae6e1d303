-- The rules of a fight with cards, without a scene: which cards go together, what a skill does to whom, and when foes act. Each function
-- returns at once what happens; Fight/round.lua then plays it out.
--
--   local fight = rules.New { waves = book.Waves(1), people = { tobo, mira, ilse }, onCall = wren }
--   fight:Draw()                             -- a turn begins
--   local turn = fight:Play(fight:Best())    -- or one of fight:Choices()
--   local acts, won = fight:Dusk()           -- won is nil while the fight goes on
--
-- Friends and foes have: hp, full (the most hp), Attack, PhysicalDefense, MagicalDefense. Foes also have: count (turns until they act), act (the
-- number of their next act), dazed, tossed. The first in a line stands in front.
local book = require "Fight/book"
local numbers = book.numbers

local rules = {}
rules.__index = rules

local function round(number)
  return math.floor(number + 0.5)
end

local function takeOut(list, thing)
  for i, other in ipairs(list) do
    if other == thing then
      return table.remove(list, i)
    end
  end
end

local function shuffle(cards)
  for i = #cards, 2, -1 do
    local other = math.random(i)
    cards[i], cards[other] = cards[other], cards[i]
  end
end

-- "ready": the effects of the items that the player has prepared, as in ItemInfo: health, light, cards, brisk.
function rules.New(set)
  local ready = set.ready or {}
  local fight = setmetatable({
    waves = set.waves, wave = 0, turn = 0, foes = {}, friends = {}, onCall = set.onCall,
    hand = {}, stack = {}, laid = {}, due = numbers.hand.draw, lamp = ready.light or 0, brisk = ready.brisk or 0,
  }, rules)
  for _, person in ipairs(set.people) do
    local hp = person.Hp + (ready.health or 0)
    table.insert(fight.friends, {
      person = person, hp = hp, full = hp, Attack = person.Attack, PhysicalDefense = person.PhysicalDefense, MagicalDefense = person.MagicalDefense,
    })
    for _ = 1, numbers.hand.copies do
      table.insert(fight.stack, person)
    end
  end
  shuffle(fight.stack)
  fight:take(numbers.hand.start + (ready.cards or 0))
  fight:Arrive()
  return fight
end

-- Begins the next wave. Its counts go down from the next turn on.
function rules:Arrive()
  self.wave = self.wave + 1
  self.foes = {}
  local alike = {}
  for seat, foe in ipairs(self.waves[self.wave]) do
    local kind, above = foe.kind, foe.level - 1
    local hp = round(kind.Hp * (1 + numbers.grow.Hp * above))
    self.foes[seat] = {
      kind = kind, hp = hp, full = hp, Attack = kind.Attack * (1 + numbers.grow.Attack * above),
      PhysicalDefense = kind.PhysicalDefense, MagicalDefense = kind.MagicalDefense,
      act = 1, count = kind.count + (alike[kind] or 0),
    }
    alike[kind] = (alike[kind] or 0) + 1
  end
end

-- Begins a turn. Returns the cards that were drawn.
function rules:Draw()
  self.turn = self.turn + 1
  local came = self:take(self.due)
  self.due = numbers.hand.draw
  return came
end

function rules:take(count)
  local came = {}
  while #came < count and #self.hand < numbers.hand.most do
    if #self.stack == 0 then
      self.stack, self.laid = self.laid, self.stack
      shuffle(self.stack)
    end
    local card = table.remove(self.stack)
    if not card then
      break
    end
    table.insert(self.hand, card)
    table.insert(came, card)
  end
  return came
end

-- Returns the choice for some cards of the hand, or nil if they don't go together. One card of
-- each friend calls the person on call.
function rules:Choice(cards)
  local first, second, third = table.unpack(cards)
  if not first then
    return nil
  elseif not second then
    return { skill = first.one, by = self:friend(first), cards = cards }
  elseif not third then
    return first == second and { skill = first.two, by = self:friend(first), cards = cards } or nil
  end
  local each = self.onCall and #cards == 3 and #self.friends == 3 and first ~= second and second ~= third and first ~= third
  return each and { skill = self.onCall.call, by = self.onCall, cards = cards, isCall = true } or nil
end

-- Returns the special of a friend, or nil unless the lamp is full. It takes the whole lamp.
function rules:Special(friend)
  return self.lamp >= numbers.lamp.full and { skill = friend.person.lamp, by = friend, cards = {}, isSpecial = true } or nil
end

-- Returns all choices that can be played now.
function rules:Choices()
  local choices, each, counts = {}, {}, {}
  for _, card in ipairs(self.hand) do
    counts[card] = (counts[card] or 0) + 1
  end
  for _, friend in ipairs(self.friends) do
    local person = friend.person
    if counts[person] then
      table.insert(each, person)
      table.insert(choices, self:Choice { person })
    end
    if (counts[person] or 0) > 1 then
      table.insert(choices, self:Choice { person, person })
    end
    table.insert(choices, self:Special(friend))
  end
  if #each == 3 then
    table.insert(choices, self:Choice(each))
  end
  return choices
end

function rules:friend(person)
  for _, friend in ipairs(self.friends) do
    if friend.person == person then
      return friend
    end
  end
end

-- Returns those in a line whom a skill reaches.
local function targetsIn(line, skill)
  if skill.reach == "first" then
    return { line[1] }
  elseif skill.reach == "last" then
    return { line[#line] }
  end
  return line
end

-- Returns the foes that a choice hits, and the friends that it heals.
function rules:Targets(choice)
  return choice.skill.reach == "own" and {} or targetsIn(self.foes, choice.skill), self:healed(choice.skill)
end

function rules:healed(skill)
  if not skill.heal then
    return {}
  elseif skill.heal.all then
    return self.friends
  end
  local weakest = self.friends[1]
  for _, friend in ipairs(self.friends) do
    if friend.hp / friend.full < weakest.hp / weakest.full then
      weakest = friend
    end
  end
  return { weakest }
end

-- Returns the damage of each blow of a skill on somebody, and whether it was a lucky one. With "even" there is no luck.
function rules.Blows(by, skill, target, strength, even)
  local hurts, lucky = {}, {}
  for blow, power in ipairs(skill.powers) do
    local full = by.Attack * power * strength
    local armour = target.tossed and skill.armour[blow] == "PhysicalDefense" and 0 or target[skill.armour[blow]]
    local hurt = math.max(full - armour, full * numbers.least)
    if not even then
      hurt = hurt * (1 + (math.random() * 2 - 1) * numbers.spread)
      lucky[blow] = math.random() < numbers.critical
      hurt = lucky[blow] and hurt * numbers.criticalTimes or hurt
    end
    hurts[blow] = round(hurt)
  end
  return hurts, lucky
end

local function sum(list)
  local all = 0
  for _, number in ipairs(list) do
    all = all + number
  end
  return all
end

function rules:strength(skill, foe)
  return (self.brisk > 0 and numbers.brisk or 1) * (foe.dazed and skill.finish or 1)
end

-- Whether the next act of a foe is one with a deep breath.
function rules.Breathes(foe)
  return foe.kind.acts[foe.act].breath or false
end

function rules.CountAnew(foe)
  foe.act = foe.act % #foe.kind.acts + 1
  foe.count = foe.kind.acts[foe.act].wait
end

-- Plays a choice. Returns what happens:
--   hits: { target, hurts (the damage of each blow), lucky (for each blow), left (health), falls, dazed, broken (its deep breath), tossed }
--   heals: { target, points }
--   came: the cards that were drawn by the skill
function rules:Play(choice)
  local skill, turn = choice.skill, { choice = choice, hits = {}, heals = {} }
  for _, card in ipairs(choice.cards) do
    table.insert(self.laid, takeOut(self.hand, card))
  end
  local light = (choice.isSpecial and 0 or self.lamp) + #choice.cards * numbers.lamp.perCard + (skill.light or 0)
  self.lamp = math.min(light, numbers.lamp.full)
  self.due = #choice.cards == 1 and numbers.hand.drawAfterOneCard or numbers.hand.draw

  if skill.reach ~= "own" then
    for _, foe in ipairs { table.unpack(targetsIn(self.foes, skill)) } do
      table.insert(turn.hits, self:hit(choice.by, skill, foe))
    end
  end
  for _, friend in ipairs(self:healed(skill)) do
    local points = math.min(round(choice.by.Attack * (skill.heal.all or skill.heal.weakest)), friend.full - friend.hp)
    friend.hp = friend.hp + points
    table.insert(turn.heals, { target = friend, points = points })
  end
  self.brisk = math.max(self.brisk - 1, skill.brisk or 0)
  turn.came = self:take(skill.draw or 0)
  return turn
end

function rules:hit(by, skill, foe)
  local hit = { target = foe }
  hit.hurts, hit.lucky = rules.Blows(by, skill, foe, self:strength(skill, foe))
  foe.hp = math.max(foe.hp - sum(hit.hurts), 0)
  hit.left = foe.hp
  if foe.hp == 0 then
    takeOut(self.foes, foe)
    hit.falls = true
    return hit
  end
  if skill.daze and rules.Breathes(foe) then
    rules.CountAnew(foe)
    hit.broken = true
  elseif skill.daze and not foe.dazed then
    foe.count = foe.count + skill.daze
    foe.dazed, hit.dazed = true, true
  end
  if skill.toss then
    table.insert(self.foes, takeOut(self.foes, foe))
    foe.tossed, hit.tossed = true, true
  end
  return hit
end

-- Ends a turn: all counts go down by one, and foes at 0 act, from the front. Returns their acts, { foe, skill, number
-- (of the act), hits = { { target, hurts, lucky, left, falls } } }, and true if the fight is won, false if it is lost,
-- otherwise nil. If no foe is left, the counts stay: call rules:Arrive for the next wave.
function rules:Dusk()
  local acts = {}
  if #self.foes == 0 then
    return acts, self.wave == #self.waves or nil
  end
  for _, foe in ipairs(self.foes) do
    foe.count = foe.count - 1
  end
  for _, foe in ipairs(self.foes) do
    if foe.count <= 0 and #self.friends > 0 then
      table.insert(acts, self:act(foe))
    end
  end
  if #self.friends == 0 then
    return acts, false
  end
  return acts, nil
end

function rules:act(foe)
  local skill = foe.kind.acts[foe.act].skill
  local act = { foe = foe, skill = skill, number = foe.act, hits = {} }
  for _, friend in ipairs { table.unpack(targetsIn(self.friends, skill)) } do
    local hit = { target = friend }
    hit.hurts, hit.lucky = rules.Blows(foe, skill, friend, 1)
    friend.hp = math.max(friend.hp - sum(hit.hurts), 0)
    hit.left, hit.falls = friend.hp, friend.hp == 0
    if hit.falls then
      self:sitDown(friend)
    end
    table.insert(act.hits, hit)
  end
  foe.dazed, foe.tossed = nil, nil
  rules.CountAnew(foe)
  return act
end

-- A friend has fallen, and their cards are removed for the rest of the fight.
function rules:sitDown(friend)
  takeOut(self.friends, friend)
  for _, pile in ipairs { self.hand, self.stack, self.laid } do
    while takeOut(pile, friend.person) do end
  end
end

-- Returns the best choice at this moment, as "By itself" plays it.
function rules:Best()
  local best, most
  for _, choice in ipairs(self:Choices()) do
    local worth = self:Worth(choice)
    if not best or worth > most then
      best, most = choice, worth
    end
  end
  return best
end

-- Rates a choice in points of damage, without luck.
function rules:Worth(choice)
  local skill, auto = choice.skill, numbers.auto
  local worth = #choice.cards * auto.card + (choice.isSpecial and auto.lamp or 0) + (skill.brisk or 0) * auto.brisk
  for _, foe in ipairs((self:Targets(choice))) do
    local hurt = sum(rules.Blows(choice.by, skill, foe, self:strength(skill, foe), true))
    worth = worth + math.min(hurt, foe.hp)
    if hurt >= foe.hp then
      worth = worth + auto.kill
    elseif skill.daze then
      worth = worth + (rules.Breathes(foe) and auto.breath or foe.dazed and 0 or auto.daze)
    end
  end
  for _, friend in ipairs(self:healed(skill)) do
    local needed = math.min(friend.full - friend.hp, choice.by.Attack * (skill.heal.all or skill.heal.weakest))
    worth = worth + needed * auto.heal * (friend.hp / friend.full < auto.lowBelow and auto.low or 1)
  end
  local dark = numbers.lamp.full - (choice.isSpecial and 0 or self.lamp) - #choice.cards * numbers.lamp.perCard
  local room = numbers.hand.most - #self.hand + #choice.cards
  return worth + math.max(math.min(skill.light or 0, dark), 0) * auto.light - math.min(skill.draw or 0, room) * auto.card
end

return rules
