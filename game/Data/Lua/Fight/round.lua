-- Plays out a fight with cards. The rules (Fight/rules.lua) say what happens, this says when: "fight", at the end, reads like a stage direction.
-- Every step of the fight goes on with it.
local book = require "Fight/book"
local cast = require "Fight/cast"
local rules = require "Fight/rules"
local screen = require "Fight/screen"

local step = CS.RoundStep

-- Seconds of the fight.
local longest = 8 -- of anything that somebody does
local opening, arrival = 2, 1.6
local beforeDusk, betweenActs = 0.35, 0.2
local healing = 0.4 -- from the beginning of a skill

local game, actors, logic, round
local delta = 0
local tell -- goes on with the stage direction

-- What blows still have to take, by the number of the actor.
local owed = {}

-- Waits until it is so, but not for ever: false when it took too long.
local function wait(isSo, most)
  local passed = 0
  while not isSo() do
    if passed > (most or longest) then
      return false
    end
    passed = passed + coroutine.yield()
  end
  return true
end

local function pause(seconds)
  local passed = 0
  while passed < seconds do
    passed = passed + coroutine.yield()
  end
end

-- Shows something and waits until the player has seen it.
local function show(name, ...)
  local seen = false
  local words = table.pack(...)
  words[words.n + 1] = function() seen = true end
  screen[name](table.unpack(words, 1, words.n + 1))
  wait(function() return seen end)
end

local function sum(list, from)
  local all = 0
  for place = from or 1, #list do
    all = all + list[place]
  end
  return all
end

-- Each hit is taken blow by blow, as they land. Nobody falls before the last one.
local function owe(hits, skill)
  owed = {}
  for _, hit in ipairs(hits) do
    local actor = hit.target.actor
    owed[actor:GetUniqueID()] = { hit = hit, landed = 0, armour = skill.armour }
    actor:SetRoundResultHp(1)
  end
end

-- What the next blow takes, or the rest at once.
local function take(debt, isRest)
  local hit, first = debt.hit, debt.landed + 1
  debt.landed = isRest and #hit.hurts or first
  local points = isRest and sum(hit.hurts, first) or hit.hurts[first] or 0
  if hit.falls and debt.landed >= #hit.hurts then
    hit.target.actor:SetRoundResultHp(0)
  end
  return points, hit.lucky[first] or false, debt.armour[first] == "MagicalDefense"
end

-- Blows that found nobody change nothing.
local function settle()
  for _, debt in pairs(owed) do
    local actor = debt.hit.target.actor
    if debt.landed < #debt.hit.hurts then
      local points, lucky = take(debt, true)
      if points > 0 then
        logic:FightRoundHudText(1, -points, actor, lucky, false, nil)
        actor.m_stateManager:SendActionCommand("behit_middle")
      end
      screen.Hit(debt.hit, debt.landed)
    end
    if not actor:IsActorDead() then
      actor.m_buffLogic:SetCurHp(debt.hit.target.hp)
    end
  end
  owed = {}
end

-- Somebody does what the cards say and has nothing more to do then.
local function act(actor, link, cards, specials)
  round.m_activeActorList = { actor }
  round.m_actionActorList = { actor:GetUniqueID() }
  actor:SetRoundComboInfo(link, cards, specials, 0)
  round:RunOneActorCommandWrap()
  wait(function() return round.m_resourceTime == 0 end)
  round:ExecuteActorCardCommand({ actor }, delta, true)
  return wait(function() return actor:IsActorActionEnd() end)
end

local function heal(heals)
  for _, one in ipairs(heals) do
    if one.points > 0 then
      one.target.actor.m_buffLogic:SetCurHp(one.target.hp)
      logic:FightRoundHudText(3, one.points, one.target.actor, false, false, nil)
    end
    screen.Heal(one)
  end
end

-- Everybody goes back to their places, and those who fell stay where they are.
local function goHome(isWhole)
  round.m_activeActorList = {}
  if not isWhole then
    CS.GameDebug.LogWarning("GamePlay", "somebody took too long")
    cast.Settle(game)
  end
  actors:AllActorRunBack(nil)
  round:ClearCameraTarget(1)
end

-- Which of its acts a foe's skill is.
local function placeOf(skill, foe)
  for place, one in ipairs(foe.kind.acts) do
    if one.skill == skill.id then
      return place
    end
  end
end

-- A mistake spoils only the moment in which it happens.
local function try(moment, ...)
  local isWhole, result = xpcall(moment, debug.traceback, ...)
  if isWhole then
    return result
  end
  CS.GameDebug.LogWarning("GamePlay", result)
end

local function choose()
  round:SetRoundStep(step.WaitRoundEnd)
  local isChosen, choice = false
  screen.Choose(function(chosen) isChosen, choice = true, chosen end)
  while not isChosen do
    round.m_enableActorClick = true
    coroutine.yield()
  end
  return choice or game:Best()
end

-- The cards fly, somebody runs and strikes.
local function play(choice)
  local turn = game:Play(choice)
  local by, skill = choice.by, choice.skill
  logic.mUseCardTeam = 1
  owe(turn.hits, skill)
  screen.Play(turn, function() end)
  local isWhole = act(by.actor, choice.isCall and skill.id or 0, choice.isSpecial and 0 or #choice.cards, choice.isSpecial and 1 or 0)
  round:SetRoundStep(step.WaitBulletEnd)
  settle()
  heal(turn.heals)
  for _, hit in ipairs(turn.hits) do
    if hit.falls then
      cast.Fall(hit.target, game.foes)
    end
  end
  cast.Line(game.foes, 2)
  goHome(isWhole)
end

-- All numbers fall by one. Whoever is at 0 acts, from the front.
local function dusk()
  local standing = { table.unpack(game.friends) }
  local acts, won = game:Dusk()
  pause(beforeDusk)
  if #game.foes == 0 then
    return won
  end
  round:SetRoundStep(step.RoundEnd)
  show("Counts")
  for _, one in ipairs(acts) do
    show("Act", one)
    logic.mUseCardTeam = 2
    owe(one.hits, one.skill)
    local isWhole = act(one.foe.actor, 0, placeOf(one.skill, one.foe), 0)
    settle()
    for _, hit in ipairs(one.hits) do
      if hit.falls then
        for seat, friend in ipairs(standing) do
          if friend == hit.target then
            table.remove(standing, seat)
          end
        end
        cast.Fall(hit.target, standing)
      end
    end
    cast.Line(standing, 1)
    screen.Friends(standing)
    goHome(isWhole)
    pause(betweenActs)
  end
  return won
end

local function arrive()
  local isLast = game.wave == #game.waves
  round.m_slowGameEnd, round.m_haveWinPos, round.m_winTimeScaleEnd = isLast, false, false
  cast.Arrive(game)
  screen.Foes(game.foes)
  if game.wave > 1 then
    show("Wave", game.wave)
  end
end

-- Everybody is told, and goes back to their places.
local function beginRound()
  round:ChangeGameStateWrap(game.turn + 1, 1)
  wait(function() return round:GetRoundStep() == step.RoundBuff end)
end

local function turn()
  beginRound()
  CS.GameTime.timeScale = screen.Pace() or 1
  screen.Rise()
  screen.Deal(game:Draw(), function() end)
  try(play, choose())
  return try(dusk)
end

local function finish(won)
  wait(function() return round.m_winTimeScaleEnd end)
  round:SetRoundStep(step.WinPose)
  CS.FightBase.Instance:SetFightOver()
  logic.mWinTeam = won and 1 or 2
  if won then
    for _, friend in ipairs(game.friends) do
      friend.actor:SetWinPose()
    end
    actors:PlayTeamWinPose(1)
  end
  round:SetRoundStep(step.GameEnd)
  screen.End(won, nil, function(answer) end)
  while true do
    coroutine.yield()
  end
end

local function fight()
  beginRound()
  arrive()
  pause(opening)
  local won
  repeat
    won = turn()
    if won == nil and #game.foes == 0 then
      game:Arrive()
      arrive()
      pause(arrival)
    end
  until won ~= nil
  finish(won)
end

function InitLogicData() end
function InitEffectData() end

-- A fight that was asked for says who stands where: { line = { 1002, 1001, 1003, 1004 }, ready = …, seed = … }, the last one on call.
function InitGameLogic()
  logic, actors = CS.FightLuaLogic.Instance, CS.ActorManager.Instance
  local set = this:GetData "FightInitInfo" or {}
  local line = set.line or { 1002, 1001, 1003, 1004 }
  local people = {}
  for seat = 1, 3 do
    people[seat] = book.people[line[seat]]
  end
  math.randomseed(set.seed or os.time())
  game = rules.New { waves = book.Waves(tonumber(CS.GameLoading.Instance.StageName)), people = people, onCall = book.people[line[4]], ready = set.ready }
  logic.mSelfTeam = 1
  cast.Announce(game)
  logic.mInitState = CS.FightInitState.InitSucceed
end

CreateGameActor = require "Fight/actors"

function CreateAllActors() end

function LoadGameEnd()
  round = CS.FightRoundBase.Instance
  cast.Begin(game)
  logic.mGameStart = true
end

function FightRoundBaseStartImpl()
  tell = coroutine.wrap(fight)
  tell()
end

-- A blow lands.
function GetDamageResult(skill, action, team, seat, effects)
  local victim = actors:GetActorByTeamAndSeat(team, seat)
  local debt = victim and owed[victim:GetUniqueID()]
  if not debt or debt.landed >= #debt.hit.hurts then
    return nil
  end
  local points, lucky, isMagic = take(debt)
  screen.Hit(debt.hit, debt.landed)
  return { result = -points, critical = lucky, physical = isMagic and 0 or -points, magical = isMagic and -points or 0 }
end

function DoPoseAction(id) end
function IsAllActorReady() return true end
function DamageResultBuff() end
function ActorEffect(actor) end
function SetWebSocketState(isOpen) end

local function goOn(passed)
  delta = passed
  tell(passed)
end

for name in pairs { WaitCard = 1, OneShow = 1, RoundBuff = 1, WaitOneEnd = 1, WaitBulletEnd = 1, OneStart = 1, WaitRoundEnd = 1, RoundEnd = 1, WinPose = 1, GameEnd = 1, RoundStart = 1, SpecialAction = 1 } do
  _ENV["Update" .. name] = goOn
end
