-- The end of a fight: all four friends go to their places beside the result card, and pose or sit.
local cast = require "Fight/cast"
local steps = require "Fight/steps"

local ending = {}

-- The places: the x of the feet in pixels of a screen 1920 wide, and the depth. A fighter without a place takes that of somebody who isn't there.
local back, middle, near = -3.5, -8, -12.5
local posing = { mira = { 290, middle }, wren = { 458, near }, tobo = { 1478, near }, ilse = { 1700, middle } }
local sitting = { tobo = { 196, middle }, wren = { 452, near }, mira = { 1548, middle }, ilse = { 1768, near } }
local winner = { 330, back }

local gathering = 0.7 -- seconds to run to a place, however far
local fading = 0.25 -- seconds, for fading out and again for fading in
local seated = 0.8 -- seconds until somebody who has just fallen sits

-- Returns the point of the stage for a place on the screen, as the camera shows it once it has moved back to the whole stage.
local function pointOf(feet)
  local stage, depth = CS.LoaderStage.g_StageInfo, CS.SceneFight.Instance.mCamera.Transform.Position.Z
  local size = math.abs(depth) * math.tan(math.rad(stage.mCameraFov / 2)) / math.cos(math.rad(stage.mCameraOffPos.X))
  return CS.Vector3((feet[1] - 960) / 540 * size, 0.02, feet[2])
end

local function inward(point)
  return point.X < 0 and CS.GameDefine.RIGHT or CS.GameDefine.LEFT
end

-- Makes a point the actor's own place.
local function settleAt(actor, point)
  cast.leaving[actor] = nil
  actor.m_gameInfo.m_bornPos, actor.m_gameInfo.m_bornDir = CS.Vector3(point.X, 0, point.Z), inward(point)
end

-- Lets an actor run to its place. The one on call comes from the nearer edge.
local function gather(actor, point)
  local states = actor.m_stateManager
  if math.abs(actor.LogicTransform.Position.X) > cast.edge then
    states:InitController(CS.Vector3(point.X < 0 and -cast.edge or cast.edge, 0.02, point.Z), inward(point))
  end
  local at = actor.LogicTransform.Position
  states.mAutoSpeed, states.mZMove = math.sqrt((point.X - at.X) ^ 2 + (point.Z - at.Z) ^ 2) / gathering, true
  states:SetAutoTarget(point, false)
  steps.Wait(function() return not states.mAutoMove end, steps.now + 2 * gathering)
  states:SetController(point, true)
  states:RotateController(CS.Vector2(-point.X, 0))
end

local function fade(actor, from, to)
  local began = steps.now
  repeat
    coroutine.yield()
    local share = math.min((steps.now - began) / fading, 1)
    actor.m_visual:SetAlpha(from + (to - from) * share)
  until share == 1
end

-- Once everybody sits, fades an actor out, moves it to its place and fades it in. unseen() is called in between.
local function appearAt(actor, point, pose, unseen)
  steps.Pause(seated)
  fade(actor, 1, 0)
  unseen()
  actor.m_stateManager:InitController(point, inward(point))
  actor.m_stateManager:SendPoseCommand(pose)
  fade(actor, 0, 1)
end

-- Hides all actors but the four friends and "but", and all that they have thrown or called. Foes that have just fallen vanish in smoke.
local function clear(fight, but)
  for _, thrown in pairs(CS.World.FindComponents(CS.BulletBase)) do
    thrown:DisableBullet()
  end
  local ours = {}
  for _, person in ipairs(fight.all) do
    ours[person.actor] = true
  end
  for _, actor in pairs(CS.ActorManager.Instance:GetActorList()) do
    if not ours[actor] and actor ~= but then
      if actor:IsActorDead() and actor.m_visual:IsActorVisible() then
        CS.GameLogic.CreateFightEffectOnce("death-fade", CS.Vector3(0, 1.3, 0), actor.LogicTransform.Owner, false, 1)
      end
      actor:ChangeActive(false)
      actor.m_visual:SetAlpha(0)
    end
  end
end

-- Calls go(actor, point) for each of the four friends, all at the same time.
local function each(fight, feet, go)
  local stage = CS.LoaderStage.g_StageInfo.mStageRect
  CS.LoaderStage.SetColliderTransform(stage.X, stage.Y, near - 1, stage.W)
  local isHere, free = {}, {}
  for _, person in ipairs(fight.all) do
    isHere[person.name] = true
  end
  for name, place in pairs(feet) do
    free[#free + 1] = not isHere[name] and place or nil
  end
  for _, person in ipairs(fight.all) do
    local actor, point = person.actor, pointOf(feet[person.name] or table.remove(free))
    settleAt(actor, point)
    -- Those who stand nearer are drawn in front.
    actor.m_visual:SetActorRenderOrder(point.Z == near and 1 or 0)
    steps.Start(go, actor, point)
  end
end

-- After a victory: those who sat get up, the one on call comes in, and all pose.
function ending.Cheer(fight)
  clear(fight)
  each(fight, posing, function(actor, point)
    if actor:IsActorDead() then
      actor:NotifyActorRecover(1)
      actor.m_stateManager:SendPoseCommand "rise"
      steps.Wait(function() return actor:IsActorStand() end, steps.now + 1)
    end
    -- A dashing actor is almost transparent.
    actor.m_visual:SetAlpha(1)
    gather(actor, point)
    actor.m_stateManager:SendPoseCommand "winpose"
  end)
end

-- After a defeat: all sit. The foe that has beaten them, if there was one, stands behind them in the dusk.
function ending.GiveUp(fight, foe)
  clear(fight, foe and foe.actor)
  if foe then
    steps.Start(appearAt, foe.actor, pointOf(winner), "winpose", function()
      foe.actor.m_visual:SetMaskColor(CS.Color32(184, 168, 196, 255))
      foe.actor.m_visual:SetActorRenderOrder(-1)
    end)
  end
  each(fight, sitting, function(actor, point)
    if actor:IsActorDead() then
      appearAt(actor, point, "lose_loop", function() end)
    else
      actor.m_visual:SetAlpha(1)
      gather(actor, point)
      actor.m_stateManager:SendPoseCommand "lose"
    end
  end)
end

-- Called with the player's answer to the result card. Without an answer the card could not be shown, so the fight ends here.
function ending.GoHome(choice)
  if not choice then
    CS.FightBase.Instance:LeaveGameLua "SceneCity"
  end
end

return ending
