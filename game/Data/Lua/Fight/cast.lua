-- Creates the actors for the friends and foes of the rules, and places them in their lines, the first in front. Each
-- friend and foe then has its "actor".
local book = require "Fight/book"
local steps = require "Fight/steps"

local cast = {}

local own, foes = 1, 2
local types = { CS.ACTOR_TYPE.AT_MultiNetAIPlayer, CS.ACTOR_TYPE.AT_PKNetAIPlayer }

-- Distances in units: of the first in line from the middle of the stage, and between two in line. A bell needs more room.
local front, apart = 2.8, 2.15
local beforeBell, besideBell = 1.5, 3
-- Just outside of the picture. Foes run in from here.
cast.edge = 11
-- The distance of a called person from the first foe.
local beforeFoes = 2.2

-- Has to be called before each fight. With the pad, foes are of another type, so that their blows find the player.
function cast.Play(withPad)
  types[foes] = withPad and CS.ACTOR_TYPE.AT_Monster or CS.ACTOR_TYPE.AT_PKNetAIPlayer
end

-- Returns the look that somebody wears in the town.
local function lookOf(person)
  for _, actor in ipairs(CS.UIWindowManager.Instance:GetData "zvk/actor" or {}) do
    if actor.id == person.id then
      return actor.actorSkin
    end
  end
end

local function announce(id, kind, team, seat, isAssist, look)
  CS.ActorManager.Instance:CreateActorGameInfoWrap({
    uniqueID = id, team = team, seat = seat, baseSeat = seat, isAssist = isAssist or false,
    actorInfo = { id = kind, actorSkin = look, attrs = { { type = 1, value = 1 } } }, dynamicAttrs = { { type = 1, value = 1 } },
  }, types[team], "", 0)
end

local function idOf(wave, seat)
  return 200 + wave * 10 + seat
end

-- Announces everybody who may appear in this fight, so that all are loaded at the beginning. A friend with
-- a number is announced already.
function cast.Announce(fight, helpers)
  fight.helpers = helpers
  for seat, friend in ipairs(fight.friends) do
    if not friend.number then
      friend.number = 100 + seat
      announce(friend.number, friend.person.id, own, seat, false, lookOf(friend.person))
    end
  end
  for number, person in ipairs(helpers) do
    announce(103 + number, person.onCall, own, 3 + number, true, lookOf(person))
  end
  for wave, kinds in ipairs(fight.waves) do
    for seat, foe in ipairs(kinds) do
      announce(idOf(wave, seat), foe.kind.id, foes, 0)
    end
  end
end

local function appear(who, id)
  local actor = CS.ActorManager.Instance:GetActorInfo(id)
  who.actor = actor
  actor.m_gameInfo.m_maxHp = who.full
  actor.m_buffLogic:SetCurHp(who.hp)
  actor:ChangeActive(true)
end

-- Places those who take part from the beginning. All others wait outside of the stage.
function cast.Begin(fight)
  for _, actor in pairs(CS.ActorManager.Instance:GetActorList()) do
    actor:ChangeActive(false)
  end
  fight.all = {}
  for _, friend in ipairs(fight.friends) do
    appear(friend, friend.number)
    table.insert(fight.all, { name = friend.person.name, actor = friend.actor })
  end
  for number, person in ipairs(fight.helpers) do
    person.actor = CS.ActorManager.Instance:GetActorInfo(103 + number)
    person.actor:ChangeActive(true)
    table.insert(fight.all, { name = person.name, actor = person.actor })
  end
  cast.Line(fight.friends, own)
  for _, friend in ipairs(fight.friends) do
    friend.actor:ResetToBornPoint()
  end
end

-- Lets the new wave run in.
function cast.Arrive(fight)
  for seat, foe in ipairs(fight.foes) do
    appear(foe, idOf(fight.wave, seat))
  end
  cast.Line(fight.foes, foes)
  for seat, foe in ipairs(fight.foes) do
    local states, info = foe.actor.m_stateManager, foe.actor.m_gameInfo
    states:InitController(CS.Vector3(cast.edge + seat, info.m_bornPos.Y + 0.02, info.m_bornPos.Z), info.m_bornDir)
    states:SetAutoTarget(info.m_bornPos, false)
  end
end

local function isBell(who)
  return who.kind and who.kind.name == "tide-bell"
end

-- Returns the distance of each place in line from the middle.
local function distances(line)
  local bell
  for seat, who in ipairs(line) do
    bell = bell or isBell(who) and seat
  end
  local all, x = {}, bell and bell > 1 and beforeBell or front
  for seat = 1, math.max(#line, 3) do
    all[seat] = x
    x = x + (bell and (seat == bell or seat + 1 == bell) and besideBell or apart)
  end
  return all
end

-- Gives everybody their place in line, but doesn't move them.
function cast.Seat(line)
  for seat, who in ipairs(line) do
    local info = who.actor.m_gameInfo
    info.m_seat, info.m_fixSeat, info.m_bornPos = seat, 0, who.home
  end
end

-- Gives everybody their place in line and its position, to which they run back.
function cast.Line(line, team)
  local side = team == own and -1 or 1
  local depth, all = CS.LoaderStage.g_StageInfo.mBornPoint.Z, distances(line)
  for seat, who in ipairs(line) do
    who.home = CS.Vector3(side * all[seat], 0, depth)
  end
  cast.Seat(line)
end

-- A called person runs in from the left edge, acts in front of the line, and runs off while the fight goes on.
local runSpeed = 14 -- units a second

local function run(actor, point)
  local states = actor.m_stateManager
  states.mAutoSpeed, states.mZMove = runSpeed, true
  states:SetAutoTarget(point, false)
end

-- "target" is where the target stands, if the foes have left their places.
function cast.RunIn(actor, target)
  local first = CS.ActorManager.Instance:GetActorByTeamAndSeat(foes, 1)
  target = target or first and first.m_gameInfo.m_bornPos or CS.Vector3(front, 0, CS.LoaderStage.g_StageInfo.mBornPoint.Z)
  local point = CS.Vector3(target.X - beforeFoes, 0, target.Z)
  actor.m_stateManager:InitController(CS.Vector3(-cast.edge, 0.02, point.Z), CS.GameDefine.RIGHT)
  run(actor, point)
  actor.m_gameInfo.m_bornPos = point
end

cast.leaving = {} -- the actors that are running off

function cast.RunOff(actor)
  run(actor, CS.Vector3(-cast.edge, 0, CS.LoaderStage.g_StageInfo.mBornPoint.Z))
  cast.leaving[actor] = true
  steps.Start(function()
    steps.Wait(function() return not cast.leaving[actor] or not actor.m_stateManager.mAutoMove end)
    if not cast.leaving[actor] then
      return -- The fight was won meanwhile, and the actor has turned back.
    end
    cast.leaving[actor] = nil
    actor.m_gameInfo.m_bornPos = CS.GameLogic.GetRoundActorPos(own, 3, true)
    actor:ResetToBornPoint()
  end)
end

-- Whether all that an actor has thrown has landed. That may be after the throw has ended. Roles with a code stay, so they don't count.
function cast.HasLanded(actor)
  return CS.BulletPoolManager.Instance:GetBulletByControlCode(actor:GetUniqueID(), 0).Count == 0
end

-- Lets go of everybody whose pose a blow holds. If no other blow followed, they would stand still for good.
function cast.Release()
  for _, actor in pairs(CS.ActorManager.Instance:GetActorList()) do
    actor.m_stateManager:SetAnimPlayState(false)
  end
end

-- A foe that draws a deep breath holds this pose until it is hit or told to end it.
function cast.Breathe(foe, on)
  local states = foe.actor.m_stateManager
  if on and foe.actor:IsActorStand() then
    states:SendPoseCommand "breathe"
  elseif not on and states.mLogicData.realname == "breathe" then
    states:SendStandByActionCommand()
  end
end

-- Lets an actor slide to x after a fall.
local sliding = 0.4 -- seconds

local function slide(actor, x)
  local from, began = actor.LogicTransform.Position, steps.now
  repeat
    coroutine.yield()
    local share = math.min((steps.now - began) / sliding, 1)
    actor.m_stateManager:SetController(CS.Vector3(from.X + (x - from.X) * share * (2 - share), from.Y, from.Z), true)
  until share == 1
end

-- How long a fallen foe can still be seen. Its smoke appears a little earlier.
local vanishing = 0.6 -- seconds

-- Somebody has fallen: a foe disappears, a friend sits down behind those who stand.
function cast.Fall(who, standing)
  local actor = who.actor
  actor:NotifyActorDead()
  if who.kind then
    actor:SetActorDeadPhysics(1)
    steps.Start(function()
      steps.Pause(vanishing)
      if actor:IsActive() then -- otherwise the fight is over, and the foe has been removed
        actor:CheckDeadAnimEnd "dead"
      end
    end)
    return
  end
  actor:SetActorDeadPhysics(2)
  steps.Start(slide, actor, -distances(standing)[#standing + 1])
end

function cast.Leave(line, who)
  for seat, other in ipairs(line) do
    if other == who then
      table.remove(line, seat)
    end
  end
end

function cast.Forget()
  for _, person in pairs(book.people) do
    person.actor = nil
  end
  cast.leaving = {}
end

-- Ends all actions and puts everybody back to their places.
function cast.Settle(fight)
  CS.ActorManager.Instance:ForceStand()
  for _, line in ipairs { fight.friends, fight.foes } do
    for _, who in ipairs(line) do
      who.actor.m_input:ClearInputCommand(true)
      who.actor:ResetToBornPoint()
    end
  end
end

return cast
