-- A fight with the pad: the first in line fights alone against the clock, and a full lamp calls one of the others. Foes
-- circle the player, and one at a time shows a sign and strikes where the player stood.
local book = require "Fight/book"
local cast = require "Fight/cast"
local debts = require "Fight/debts"
local ending = require "Fight/ending"
local guard = require "Fight/guard"
local rules = require "Fight/rules"
local screen = require "Fight/screen"
local setup = require "Fight/setup"
local stages = require "Town/stages"
local steps = require "Fight/steps"

local numbers = book.numbers.pad
local hero = 0 -- the player's team

local circle, apart = 3, 1.4 -- units from the player, and from one foe to the next
local restSeconds = 0.7 -- seconds until a foe looks for a better place
local widthFactor = 1.5 -- factor on the width of foes: here everything that touches a foe should hit it
local rushSpeed = 12 -- units a second, for a foe that strikes
local warning, patience = 0.35, 1 -- seconds from aiming until the foe runs off; the longest time that it can be held up
local lands = 0.45 -- seconds until the wave after a deep breath has crossed the stage
local opening, arrival, afterLast = 1, 1.6, 1.6
local ends = { player = 7.5, foes = 9.3 } -- units from the middle of the stage. Farther out, the stick and the buttons would cover the fighters
local touching, pushSpeed = 1.3, 4 -- units from the player to a foe that is in the way, and the speed in units a second at which it is pushed
local ahead, turning = 2, 4 -- units from the player to the point at which the camera looks, and its speed in units a second

-- A skill that stands for the player's blows. "powers" changes with each blow.
local blows = { armour = { "PhysicalDefense" }, powers = {} }

local game, player, logic
local striker -- the foe that is striking: { foe, hurts, lucky, skill }
local caller -- the person who was called, as long as they act
local eye, lead = nil, 0 -- what the camera follows, and its distance from the player

local function mover(who)
  return who.actor.m_stateManager
end

local function pointOf(who)
  return who.actor.LogicTransform.Position
end

local function face(who, x)
  mover(who):RotateController(CS.Vector2(x < pointOf(who).X and -1 or 1, 0))
end

local function isDown(foe)
  return foe.hp <= 0 or not (foe.actor:IsActorStand() or mover(foe).mAutoMove)
end

-- Foes don't strike a player who lies on the ground.
local function isPlayerDown()
  return mover(player).mLogicData.realname:find "^push" ~= nil
end

-- Foes --

local function within(x, most)
  return math.max(math.min(x, most), -most)
end

local function go(foe, point, speed)
  local rect, states = CS.LoaderStage.g_StageInfo.mStageRect, mover(foe)
  states.mAutoSpeed, states.mZMove = speed, true
  states:SetAutoTarget(CS.Vector3(within(point.X, ends.foes), 0, math.max(math.min(point.Z, rect.W - 1), rect.Z + 1)), false)
end

-- Pushes a foe aside if the player walks against it. Returns true while it is being pushed.
local function push(foe, passed)
  local way, at, from = mover(player):GetMoveDirection(), pointOf(foe), pointOf(player)
  local x, z = at.X - from.X, at.Z - from.Z
  if math.abs(x) > touching or math.abs(z) > touching or x * way.X + z * way.Y <= 0 then
    return false
  end
  local far = pushSpeed * passed
  mover(foe):StopAutoMove()
  mover(foe):MoveController(CS.Vector3(x < 0 and -far or far, 0, z < 0 and -far or far), passed, mover(foe).mLogicData.flyin)
  return true
end

-- Sends a foe to its place around the player. Each has another direction.
local function wander(foe, seat)
  local at, middle = pointOf(foe), pointOf(player)
  local side = at.X < middle.X and -1 or 1
  local depth = (seat - 2) * 1.4 + math.sin(steps.now + seat)
  go(foe, CS.Vector3(middle.X + side * (circle + (seat - 1) * apart), 0, middle.Z + depth), 3)
end

local function actOf(foe)
  return foe.kind.acts[foe.act]
end

local function flinch(foe, does)
  foe.actor.m_buffLogic:SetSpecialState(CS.ActorSpecialState.Shield, does and 0 or 1)
end

local function suffer()
  if not striker or not striker.hurts then
    return nil
  end
  local hurt, lucky = math.floor(table.remove(striker.hurts, 1) * numbers.hurt + 0.5), table.remove(striker.lucky, 1)
  player.hp = math.max(player.hp - hurt, 0)
  player.felled = player.hp == 0 and { foe = striker.foe, skill = actOf(striker.foe).skill } or nil
  screen.Hit({ target = player, hurts = { hurt }, lucky = { lucky }, falls = player.hp == 0 }, 1)
  striker.hurts = player.hp > 0 and #striker.hurts > 0 and striker.hurts or nil
  return { result = -hurt, critical = lucky, physical = -hurt }
end

-- Hits the player, wherever they are.
local function reachEverywhere()
  local hit = suffer()
  if hit then
    CS.FightLuaLogic.Instance:FightRoundHudText(1, hit.result, player.actor, hit.critical, false, nil)
    player.actor.m_buffLogic:SetHpChange(hit.result, 0)
    mover(player):SendActionCommand "behit_up"
  end
end

-- While a sign shows, moving the stick in another direction breaks off the player's own blow, so that there
-- is always a way to step aside.
local function mayStepAside()
  local way = mover(player):GetMoveDirection()
  local turns = way ~= CS.Vector2.Zero and way ~= striker.way and (striker.way or way.Y ~= 0)
  striker.way = way
  if turns and mover(player).mLogicData.realname:find "^attack" then
    player.actor.m_input:ClearInputCommand(true)
    mover(player):SendStandByActionCommand()
  end
end

-- Whether anybody has attacked since the last call of "calm".
local needsCalm = false

-- Attacks can slow the fight down, and fade the player or the front of the stage. One that was interrupted hasn't ended that itself.
local function calm()
  needsCalm = false
  CS.GameTime.timeScale = 1
  player.actor.m_visual:SetAlpha(1)
  local front = CS.LoaderStage.g_RootFront
  if front and not front.Active then
    CS.SceneFight.Instance:OnSceneFade(true, 0.2, 0)
  end
end

-- A foe shows its sign, and a moment later strikes where the player stood. The blow after a deep breath can't be avoided.
local function strike(foe)
  local act = actOf(foe)
  local move = mover(foe):GetInputKeyLogicData(CS.GameLogic.GetActorCmdList(act.skill.id)[0])
  screen.Sign(foe, true)
  cast.Breathe(foe, false)
  foe.breathes = false
  -- From now on no blow interrupts it.
  flinch(foe, false)
  -- Until then it still aims at the player.
  steps.Pause(numbers.sign - warning)
  local there = pointOf(player)
  steps.Pause(warning)
  local began = steps.now
  -- If it was just hit, it recovers first.
  steps.Wait(function() return foe.hp <= 0 or not isDown(foe) end, steps.now + patience)
  if foe.hp > 0 and not isDown(foe) then
    local side = pointOf(foe).X < there.X and -1 or 1
    local near = math.min(math.abs(pointOf(foe).X - there.X), move.distance)
    go(foe, CS.Vector3(there.X + side * near, 0, there.Z), rushSpeed)
    steps.Wait(function() return not mover(foe).mAutoMove end, steps.now + 1)
    face(foe, there.X)
    striker.hurts, striker.lucky = rules.Blows(foe, act.skill, player, 1)
    foe.actor:SetRoundComboInfo(0, foe.act, 0, 0)
    for _, key in pairs(CS.GameLogic.GetActorCmdList(act.skill.id)) do
      if foe.hp > 0 then
        mover(foe):SendAttackCommand1(mover(foe):GetInputKeyLogicData(key).realname)
      end
      if act.breath then
        steps.Pause(lands)
        reachEverywhere()
      end
      steps.Wait(function() return foe.hp <= 0 or foe.actor:IsActorStand() end, steps.now + 3)
    end
    steps.Wait(function() return not striker.hurts or cast.HasLanded(foe.actor) end)
  end
  screen.Sign(foe, false)
  flinch(foe, true)
  foe.dazed, foe.tossed = nil, nil
  rules.CountAnew(foe)
  foe.left = foe.count * numbers.turn - (steps.now - began)
  striker, needsCalm = nil, true
  steps.Wait(function() return not mover(player):CurStateCheck "ActorStateAttack" end)
  cast.Release()
end

local function think(foe, seat, passed)
  if striker and striker.foe == foe or foe.hp <= 0 then
    return
  end
  -- The time also runs while it lies on the ground.
  foe.left = math.max(foe.left - passed, 0)
  local breathes = rules.Breathes(foe) and foe.left <= 2 * numbers.turn
  if breathes ~= (foe.breathes or false) then
    foe.breathes = breathes
    cast.Breathe(foe, breathes)
    screen.Breath(foe, breathes)
  end
  if foe.left <= 0 and not striker and not caller and not isPlayerDown() then
    striker = { foe = foe }
    steps.Start(strike, foe)
  elseif not isDown(foe) and not push(foe, passed) and not mover(foe).mAutoMove and steps.now > (foe.restsUntil or 0) then
    foe.restsUntil = steps.now + restSeconds
    face(foe, pointOf(player).X)
    wander(foe, seat)
  end
end

-- Blows --

local function light(count)
  game.lamp = math.min(game.lamp + count, book.numbers.lamp.full)
  screen.Light(game.lamp)
end

-- The player hits a foe. The third blow in a row is the strongest: it also lights the lamp and breaks a deep breath.
local function hit(foe)
  local third = mover(player).mLogicData.realname == "attack_3"
  blows.powers[1] = numbers.powers[third and 3 or 1]
  local hurts, lucky = rules.Blows(player, blows, foe, game.brisk > 0 and book.numbers.brisk or 1)
  hurts[1] = math.floor(hurts[1] * numbers.hits + 0.5)
  foe.hp = math.max(foe.hp - hurts[1], 0)
  if third then
    light(numbers.light)
    if rules.Breathes(foe) and foe.hp > 0 and not (striker and striker.foe == foe) then
      rules.CountAnew(foe)
      foe.left = foe.count * numbers.turn
    end
  end
  screen.Hit({ target = foe, hurts = hurts, lucky = lucky, falls = foe.hp == 0 }, 1)
  return { result = -hurts[1], critical = lucky[1], physical = -hurts[1] }
end

function GetDamageResult(skill, action, team, seat, effects)
  if caller and skill == caller.call.id then
    return debts.Take(skill, action, team, seat)
  elseif team == hero then
    -- Wren's drum also reaches herself.
    return skill ~= player.person.one.id and suffer() or nil
  end
  for _, foe in ipairs(game.foes) do
    if foe.actor:GetSeat() == seat then
      return hit(foe)
    end
  end
end

-- Number keys can begin any blow, but each has to follow the one before.
local follows = { attack_2 = "attack_1", attack_3 = "attack_2", fire = "attack_3" }
local before
local function keepOrder()
  local action = mover(player).mLogicData.realname
  if action ~= before and follows[action] and follows[action] ~= before then
    player.actor.m_input:ClearInputCommand(true)
    mover(player):SendStandByActionCommand()
  else
    before = action
  end
end

-- Calls one of the others, which empties the lamp. Whoever is still there when the fight ends stays for its last picture.
local function call(person)
  caller = person
  local skill, actor = person.call, person.actor
  local brisk = game.brisk
  local turn = game:Play { skill = skill, by = person, cards = {}, isSpecial = true }
  -- A call takes no turn, so the player doesn't march in step for a shorter time.
  game.brisk = math.max(brisk, game.brisk)
  screen.Light(game.lamp)
  screen.Play(turn)
  -- Foes that fall stay in the line until the blow has been seen.
  debts.Owe(turn.hits, turn.heals, skill)
  local target = turn.hits[1] and turn.hits[1].target or player
  cast.RunIn(actor, pointOf(target))
  steps.Wait(function() return not actor.m_stateManager.mAutoMove end)
  actor:SetRoundComboInfo(skill.id, 0, 0, 0)
  CS.FightBase.Instance:TriggerInputCommand(actor:GetUniqueID(), 1, true, CS.GameLogic.GetActorCmdList(skill.id))
  coroutine.yield()
  actor:InstallAITargetActor(target.actor)
  steps.Wait(function() return actor:IsActorActionEnd() and cast.HasLanded(actor) end)
  debts.Settle()
  for _, result in ipairs(turn.hits) do
    local foe = result.target
    if result.broken then
      foe.left = foe.count * numbers.turn
    elseif result.dazed then
      foe.left = foe.left + skill.daze * numbers.turn
    end
    if result.falls then
      cast.Fall(foe, game.foes)
    end
  end
  if not game.isOver then
    cast.RunOff(actor)
  end
  caller = nil
end

-- Called by the window with the number of the button, 1 to 3.
function Call(number)
  if game.lamp == book.numbers.lamp.full and not caller and player.hp > 0 and logic.mWinTeam == 0 then
    steps.Start(call, game.helpers[number])
  end
end

-- What the player throws at somebody, such as a kite, is meant for the nearest foe.
local function aim()
  local nearest, least = nil, math.huge
  for _, foe in ipairs(game.foes) do
    local far = math.abs(pointOf(foe).X - pointOf(player).X)
    if far < least then
      nearest, least = foe.actor, far
    end
  end
  player.actor:InstallAITargetActor(nearest)
end

local function stay(who, most)
  local at = pointOf(who)
  if math.abs(at.X) > most then
    mover(who):SetController(CS.Vector3(within(at.X, most), at.Y, at.Z), false)
  end
end

-- Moves the camera between the player and the foes, so that nobody fights behind the buttons.
local function look(passed)
  local middle, wish = pointOf(player), 0
  for _, foe in ipairs(game.foes) do
    wish = wish + (pointOf(foe).X - middle.X) / #game.foes
  end
  if #game.foes > 0 then
    lead = lead + within(within(wish, ahead) - lead, turning * passed)
  end
  eye.Position = CS.Vector3(middle.X + lead, 0, 0)
end

-- The course of the fight --

local function arrive()
  cast.Arrive(game)
  for _, foe in ipairs(game.foes) do
    foe.left = foe.count * numbers.turn
    local info = foe.actor.m_gameInfo
    info.m_configHitW = info.m_configHitW * widthFactor
    foe.actor:NotifyColliderEnabled()
    foe.actor:InstallAITargetActor(player.actor)
  end
  screen.Foes(game.foes)
end

local function bury()
  for seat = #game.foes, 1, -1 do
    local foe = game.foes[seat]
    if foe.hp == 0 then
      table.remove(game.foes, seat)
      cast.Fall(foe, game.foes)
    end
  end
end

local function finish(outcome)
  local won = outcome == true
  logic.mWinTeam = won and 1 or 2
  if won then
    CS.GameEvent.Instance:Broadcast("FightBase_ActorTimeScale", 0.3, afterLast)
    steps.Pause(0.3 * afterLast)
  end
  cast.Release()
  calm()
  CS.FightBase.Instance:SetFightOver()
  stages.Decide(won)
  game.isOver = true
  CS.FightSingleMode.Instance.mSingleCamera:SetTarget(nil)
  if player.hp == 0 then
    mover(player):SendPoseCommand "lose"
  end
  steps.Pause(0.5)
  if won then
    steps.Try(ending.Cheer, game)
  else
    steps.Try(ending.GiveUp, game, outcome.foe)
  end
  screen.End(won, not won and outcome or nil, ending.GoHome)
end

local function fight()
  arrive()
  steps.Pause(opening)
  while true do
    coroutine.yield()
    bury()
    if player.hp == 0 then
      return finish(player.felled or "clock")
    elseif game.left == 0 then
      return finish "clock"
    elseif #game.foes == 0 and not caller then
      if game.wave == #game.waves then
        return finish(true)
      end
      game:Arrive()
      arrive()
      steps.Pause(arrival)
    end
  end
end

-- The functions that C# calls --

function InitLogicData() end
function InitEffectData() end

function InitGameLogic()
  logic = CS.FightLuaLogic.Instance
  local set = setup(this)
  game = rules.New { waves = book.Waves(set.stage), people = { set.people[1] }, ready = set.ready }
  game.left = book.numbers.clock
  player = game.friends[1]
  player.number = player.person.id
  logic.mSelfTeam = 1
  cast.Play(true)
  cast.Announce(game, { set.people[2], set.people[3], set.people[4] })
  logic.mInitState = CS.FightInitState.InitSucceed
end

CreateGameActor = require "Fight/actors"

CreateAllActors = require "Fight/sounds"

function LoadGameEnd()
  cast.Begin(game)
  player.actor:SetRoundComboInfo(0, 1, 0, 0)
  eye = CS.SceneObject("Eye", this.Owner).Transform
  eye.Position = pointOf(player)
  CS.FightSingleMode.Instance.mSingleCamera:SetTarget(eye)
  game.Call = Call
  screen.Begin(game, tonumber(CS.GameLoading.Instance.StageName), CS.SceneFight.Instance.mCamera)
  steps.Begin()
  logic.mGameStart = true
end

function DoPoseAction(id) end

function ActorEffect(actor) end

local hasBegun = false

function FixedStep(passed)
  local base = CS.FightBase.Instance
  if not logic or not logic.mGameStart or not base or base:IsRoomLeave() then
    return
  end
  if not hasBegun and base:EnableInput() then
    hasBegun = true
    steps.Start(guard(fight)) -- It may have been cancelled already.
  elseif hasBegun then
    steps.Go(passed)
    if not game.isOver then
      game.left = math.max(game.left - passed, 0)
      game.brisk = math.max(game.brisk - passed / numbers.turn, 0)
      stay(player, ends.player)
      look(passed)
      aim()
      if mover(player):CurStateCheck "ActorStateAttack" then
        needsCalm = true
      elseif needsCalm and not caller and logic.mWinTeam == 0 then -- The last blow shows in slow motion.
        calm()
      end
      keepOrder()
      if striker then
        mayStepAside()
      end
      for seat, foe in ipairs(game.foes) do
        -- Blows push foes no farther than the player can reach. Those that run in come from outside.
        if isDown(foe) then
          stay(foe, ends.foes)
        end
        steps.Try(think, foe, seat, passed)
      end
    end
  end
end
