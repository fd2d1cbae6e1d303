-- Plays out a fight with cards. The rules (Fight/rules.lua) decide what happens, this script when it
-- happens. Begin to read at the function "fight".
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

local wait, pause, try = steps.Wait, steps.Pause, steps.Try
local step = CS.RoundStep
local own, foes = 1, 2

-- Seconds of the fight.
local opening, arrival = 2, 1.6
local sinking = 1.1 -- for the camera, down from the lamps
local beforeDusk, betweenActs = 0.35, 0.2
local posing = 1.2
local settling = 1

-- While the player chooses cards, the camera is lower, so that the scene appears above the cards. The nearer the people
-- stand, the more it has to move.
local function raised()
  return 0.09 * CS.LoaderStage.g_StageInfo.mBornPoint.Z - 0.64
end

-- How much higher the camera is when it looks at the lamps.
local lamps = 3

local game, actors, logic, round
local height -- of the camera
local isChoosing, isActing = false, false
local posers = {} -- the actors that were touched, and when their pose ends

-- Calls a function of the screen and waits as long as players need to see it.
local function show(name, ...)
  pause(screen[name](...) or 0)
end

-- Begins a round, and waits until everybody is back in place.
local function beginRound()
  round:ChangeGameStateWrap(game.turn + 1, own)
  wait(function() return round:GetRoundStep() == step.RoundBuff end)
end

local function targetOf(actor, skill)
  return actors:GetRoundAITarget(actor, CS.GameLogic.GetSkillTarget(skill))
end

-- Whether an actor is so far from its target that it dashes there.
local function isFar(actor, skill)
  local target = targetOf(actor, skill)
  local reach = actor.m_stateManager:GetInputKeyActionDistance(CS.GameLogic.GetActorCmdList(skill)[0])
  return target and math.abs(target.LogicTransform.Position.X - actor.LogicTransform.Position.X) - reach > CS.GameDefine.RUN_BLINK_DIS
end

-- Lets an actor carry out its skill. It doesn't wait for those who were hit to get up. Returns false if it took too long.
local function act(team, actor, set)
  local till = steps.now + steps.longest
  isActing = true
  logic.mUseCardTeam = team
  round.m_activeActorList = { actor }
  round.m_actionActorList = { actor:GetUniqueID() }
  actor:SetRoundComboInfo(set.link or 0, set.cards or 0, set.specials or 0, 0)
  if not set.link and isFar(actor, actor:GetCurrentSkillID()) then
    actor.m_input:ClearInputCommand(true)
  end
  round:RunOneActorCommandWrap()
  if set.link then
    cast.RunIn(actor)
    wait(function() return not actor.m_stateManager.mAutoMove end, till)
  end
  wait(function() return round.m_resourceTime == 0 end, till)
  -- The target may still be moving up. Nobody should run into it.
  local target = targetOf(actor, actor:GetCurrentSkillID())
  wait(function() return not target or not target:IsRoundRunBack() end, steps.now + settling)
  round:ExecuteActorCardCommand({ actor }, steps.delta, true)
  if set.link then
    -- C# has moved the actor onto its target.
    actor:ResetToBornPoint()
  end
  local isWhole = wait(function() return actor:IsActorActionEnd() end, till)
  round:SetRoundStep(step.WaitBulletEnd)
  return wait(function() return cast.HasLanded(actor) end, till) and isWhole
end

-- Ends an act: whatever could be seen of it, all damage that was decided is dealt, and its slow motion is over.
local function endAct(isWhole)
  debts.Settle()
  cast.Release()
  if not round.m_haveWinPos then -- otherwise the last blow shows in slow motion
    CS.GameTime.timeScale = screen.Pace() or 1
  end
  isActing = false
  round.m_activeActorList = {}
  if not isWhole then
    CS.GameDebug.LogWarning("GamePlay", "somebody took too long")
    cast.Settle(game)
  end
end

local function goHome()
  actors:AllActorRunBack(nil)
  round:ClearCameraTarget(1)
end

local function stopPosing(till)
  for actor, ends in pairs(posers) do
    if ends <= till then
      posers[actor] = nil
      actor.m_stateManager:SendStandByActionCommand()
    end
  end
end

local function choose()
  local isChosen, choice = false
  round:SetRoundStep(step.WaitRoundEnd)
  round.m_roundCamera:SetParamList({}, {}, 1, 0, 0, 0, raised(), true, 1)
  isChoosing = true
  screen.Choose(function(chosen) isChosen, choice = true, chosen end)
  while not isChosen do
    round.m_enableActorClick = true
    stopPosing(steps.now)
    coroutine.yield()
  end
  isChoosing = false
  stopPosing(math.huge)
  return choice or game:Best()
end

-- Lets the other foes move up once the fallen one has disappeared and no act is running.
local function moveUp(fallen)
  local wave = game.wave
  wait(function() return fallen:IsDeadEnd() and not isActing end)
  if game.wave == wave then
    cast.Line(game.foes, foes)
    for _, foe in ipairs(game.foes) do
      foe.actor:RoundBlinkBack()
    end
  end
end

-- Plays a choice. The cards fly while their owner is already running.
local function play(choice)
  local turn = game:Play(choice)
  local set = { cards = #choice.cards }
  if choice.isCall then
    set = { link = choice.skill.id }
  elseif choice.isSpecial then
    set = { specials = 1 }
  end
  round.m_slowGameEnd = game.wave == #game.waves
  debts.Owe(turn.hits, turn.heals, choice.skill)
  screen.Play(turn)
  endAct(act(own, choice.by.actor, set))
  if set.link then
    cast.RunOff(choice.by.actor)
  end
  local fallen
  for _, hit in ipairs(turn.hits) do
    if hit.falls then
      cast.Fall(hit.target, game.foes)
      fallen = hit.target.actor
    end
  end
  if fallen then
    cast.Seat(game.foes)
    steps.Start(moveUp, fallen)
  else
    cast.Line(game.foes, foes)
  end
  goHome()
end

-- Announces the deep breath of a bell two turns ahead.
local function listen()
  for _, foe in ipairs(game.foes) do
    if rules.Breathes(foe) and foe.count == 2 then
      screen.Breath(foe, true)
    end
  end
end

-- A foe strikes. Friends that fall sit down behind those who stand. If nobody stands any more, it returns the reason.
local function strike(foeAct, standing)
  cast.Breathe(foeAct.foe, false)
  show("Act", foeAct)
  debts.Owe(foeAct.hits, {}, foeAct.skill)
  -- A foe that was thrown first gets up and goes back: that would interrupt the blow.
  local isHome = wait(function() return foeAct.foe.actor:IsActorStand() and not foeAct.foe.actor:IsRoundRunBack() end)
  endAct(isHome and act(foes, foeAct.foe.actor, { cards = foeAct.number }))
  screen.Acted(foeAct.foe)
  local reason
  -- From the back, so that nobody changes places without need.
  for i = #foeAct.hits, 1, -1 do
    local hit = foeAct.hits[i]
    if hit.falls then
      cast.Leave(standing, hit.target)
      cast.Fall(hit.target, standing)
      reason = #standing == 0 and { foe = foeAct.foe, skill = foeAct.skill } or nil
    end
  end
  cast.Line(standing, own)
  screen.Friends(standing)
  goHome()
  pause(betweenActs)
  return reason
end

-- The end of a turn: all counts go down by one, and foes at 0 act, from the front. Returns true if the fight is won,
-- the reason if it is lost, and otherwise nil.
local function dusk()
  local standing = { table.unpack(game.friends) }
  local acts, won = game:Dusk()
  pause(beforeDusk)
  if #game.foes == 0 then
    return won or game.left <= 0 and "clock" or nil
  end
  round.m_slowGameEnd = false
  round:SetRoundStep(step.RoundEnd)
  for _, foe in ipairs(game.foes) do
    if rules.Breathes(foe) and foe.count == 1 then
      cast.Breathe(foe, true)
    end
  end
  show("Counts")
  local reason
  for _, foeAct in ipairs(acts) do
    reason = try(strike, foeAct, standing) or reason
  end
  listen()
  return won == false and (reason or {}) or game.left <= 0 and "clock" or nil
end

local function turn()
  beginRound()
  screen.Rise()
  local came = game:Draw()
  screen.Deal(game.turn == 1 and game.hand or came)
  try(play, choose())
  return try(dusk)
end

local function arrive()
  round.m_haveWinPos, round.m_winTimeScaleEnd = false, false
  cast.Arrive(game)
  screen.Foes(game.foes)
  if game.wave > 1 then
    show("Wave", game.wave)
  end
end

-- The end of the fight: the lamps light up and everybody poses, or all sit down.
local function finish(outcome)
  local won = outcome == true
  logic.mWinTeam = won and own or foes
  if outcome ~= "clock" then
    wait(function() return round.m_winTimeScaleEnd end)
  end
  round:SetRoundStep(step.WinPose)
  CS.FightBase.Instance:SetFightOver()
  stages.Decide(won)
  CS.SoundManager.Instance:ChangeMusicVolume(1)
  round:ClearCameraTarget(1)
  if won then
    try(ending.Cheer, game)
  else
    try(ending.GiveUp, game, outcome.foe)
  end
  round:SetRoundStep(step.GameEnd)
  screen.End(won, not won and outcome or nil, ending.GoHome)
end

local function comeDown()
  local began, share = steps.now, 0
  while share < 1 do
    coroutine.yield()
    share = math.min((steps.now - began) / sinking, 1)
    round.m_roundCamera:SetHeight(height + lamps * (1 - share * share * (3 - 2 * share)))
  end
end

local function fight()
  steps.Start(comeDown)
  beginRound()
  arrive()
  pause(opening)
  local outcome
  repeat
    outcome = turn()
    if outcome == nil and #game.foes == 0 then
      game:Arrive()
      arrive()
      pause(arrival)
    end
  until outcome ~= nil
  finish(outcome)
end

-- The functions that C# calls --

function InitLogicData() end
InitEffectData = require "Fight/effects"

function InitGameLogic()
  logic, actors = CS.FightLuaLogic.Instance, CS.ActorManager.Instance
  local set = setup(this)
  local people = set.people
  game = rules.New { waves = book.Waves(set.stage), people = { people[1], people[2], people[3] }, onCall = people[4], ready = set.ready }
  game.left = book.numbers.clock
  logic.mSelfTeam = own
  cast.Play(false)
  cast.Announce(game, { game.onCall })
  logic.mInitState = CS.FightInitState.InitSucceed
end

CreateGameActor = require "Fight/actors"

CreateAllActors = require "Fight/sounds"

function LoadGameEnd()
  round = CS.FightRoundBase.Instance
  cast.Begin(game)
  height = CS.SceneFight.Instance.mCamera.Transform.Position.Y
  round.m_roundCamera:SetHeight(height + lamps)
  screen.Begin(game, tonumber(CS.GameLoading.Instance.StageName), CS.SceneFight.Instance.mCamera)
  logic.mGameStart = true
end

function FightRoundBaseStartImpl()
  steps.Begin()
  steps.Start(guard(fight))
end

GetDamageResult = debts.Take

-- Somebody was touched while the player chooses cards: friends pose, foes duck.
function DoPoseAction(id)
  for _, line in ipairs { game.friends, game.foes } do
    for _, who in ipairs(line) do
      if who.actor:GetUniqueID() == id then
        who.actor.m_stateManager:SendPoseCommand(who.kind and "defence" or "winpose")
        posers[who.actor] = steps.now + posing
        screen.Touch(who)
      end
    end
  end
end

function ActorEffect(actor) end

local function update(passed)
  if not isChoosing then
    game.left = math.max(game.left - passed, 0)
  end
  steps.Go(passed)
end

UpdateRoundStart, UpdateRoundBuff, UpdateWaitCard, UpdateOneShow, UpdateOneStart, UpdateWaitBulletEnd = update, update, update, update, update, update
UpdateWaitOneEnd, UpdateWaitRoundEnd, UpdateRoundEnd, UpdateWinPose, UpdateGameEnd, UpdateSpecialAction = update, update, update, update, update, update
