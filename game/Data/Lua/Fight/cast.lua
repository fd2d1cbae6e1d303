-- Who plays whom. Makes the rules' friends and foes appear and stands them in their lines, the first in front. Each has its "actor" then.
local cast = {}

local own, foes = 1, 2
local types = { CS.ACTOR_TYPE.AT_MultiNetAIPlayer, CS.ACTOR_TYPE.AT_PKNetAIPlayer }

-- From the middle of the stage, in units. Beside a bell there is more room.
local front, apart = 2.8, 2.15
local beforeBell, besideBell = 1.5, 3
-- Just out of sight: foes run in from here.
local edge = 11

local function announce(id, kind, team, seat, isAssist)
  CS.ActorManager.Instance:CreateActorGameInfoWrap({
    uniqueID = id, team = team, seat = seat, baseSeat = seat, isAssist = isAssist or false,
    actorInfo = { id = kind, attrs = { { type = 1, value = 1 } } }, dynamicAttrs = { { type = 1, value = 1 } },
  }, types[team], "", 0)
end

local function idOf(wave, place)
  return 200 + wave * 10 + place
end

-- Everybody who may appear in this fight, so that nobody has to be loaded later.
function cast.Announce(fight)
  for seat, friend in ipairs(fight.friends) do
    announce(100 + seat, friend.person.id, own, seat)
  end
  announce(104, fight.onCall.onCall, own, 4, true)
  for wave, kinds in ipairs(fight.waves) do
    for place, foe in ipairs(kinds) do
      announce(idOf(wave, place), foe.kind.id, foes, 0)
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

-- Those who stand from the beginning. All others wait off stage.
function cast.Begin(fight)
  for _, actor in pairs(CS.ActorManager.Instance:GetActorList()) do
    actor:ChangeActive(false)
  end
  for seat, friend in ipairs(fight.friends) do
    appear(friend, 100 + seat)
  end
  fight.onCall.actor = CS.ActorManager.Instance:GetActorInfo(104)
  fight.onCall.actor:ChangeActive(true)
  cast.Line(fight.friends, own)
  for _, friend in ipairs(fight.friends) do
    friend.actor:ResetToBornPoint()
  end
end

-- The wave that has just landed runs in.
function cast.Arrive(fight)
  for place, foe in ipairs(fight.foes) do
    appear(foe, idOf(fight.wave, place))
  end
  cast.Line(fight.foes, foes)
  for place, foe in ipairs(fight.foes) do
    local states, info = foe.actor.m_stateManager, foe.actor.m_gameInfo
    states:InitController(CS.Vector3(edge + place, info.m_bornPos.Y + 0.02, info.m_bornPos.Z), info.m_bornDir)
    states:SetAutoTarget(info.m_bornPos, false)
  end
end

local function isBell(who)
  return who.kind and who.kind.name == "tide-bell"
end

-- How far from the middle each of a line stands.
local function places(line)
  local bell
  for place, who in ipairs(line) do
    bell = bell or isBell(who) and place
  end
  local all, x = {}, bell and bell > 1 and beforeBell or front
  for place = 1, math.max(#line, 3) do
    all[place] = x
    x = x + (bell and (place == bell or place + 1 == bell) and besideBell or apart)
  end
  return all
end

-- Gives everybody their seat and their place. They go there when they run back.
function cast.Line(line, team)
  local side = team == own and -1 or 1
  local depth = CS.LoaderStage.g_StageInfo.mBornPoint.Z
  for seat, x in ipairs(places(line)) do
    if line[seat] then
      local info = line[seat].actor.m_gameInfo
      info.m_seat, info.m_fixSeat, info.m_bornPos = seat, 0, CS.Vector3(side * x, 0, depth)
    end
  end
end

-- Somebody has fallen: foes lie down and are gone, friends sit down behind those who stand.
function cast.Fall(who, standing)
  local actor = who.actor
  actor:NotifyActorDead()
  if who.kind then
    actor:SetActorDeadPhysics(1)
    return
  end
  local place = CS.Vector3(-places(standing)[#standing + 1], 0.02, CS.LoaderStage.g_StageInfo.mBornPoint.Z)
  actor:SetActorDeadPhysics(2)
  actor.m_stateManager:InitController(place, actor.m_gameInfo.m_bornDir)
end

-- Whatever somebody was doing: all stand where they belong.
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
