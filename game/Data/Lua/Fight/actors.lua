-- Creates an actor of a fight and returns its object. The record says who it is and where it first stands:
--
--   local create = require "Fight/actors"
--   local mira = create(record)

local actions = CS.ActionLogicDataManager

-- Returns every attack that an input can begin, and all actions that can follow from it.
local function attacks(file, id)
  local inputs, found = actions.GetInputActionList(file, id), {}
  for _, attack in pairs(inputs) do
    local follow, i = actions.GetLogicListByCmd(file, tostring(attack.inputKey[0]), inputs), 0
    while i < #follow do
      local action = follow[i]
      found[#found + 1] = action
      -- Adds its counter-blow to the list, if it has one, and what the objects that it creates do when their time is over. The names of
      -- an object's actions begin with its number.
      local object = tonumber(action.name:match "^(%d+)_") or 0
      actions.RecurseLogicData(actions.GetActionLogicData(file, object, action.selfVictimAction), nil, follow, object, file)
      for _, role in pairs(action.addRoles) do
        actions.RecurseLogicData(actions.GetActionLogicData(file, role.CharacterID, role.EndTimeAction), nil, follow, role.CharacterID, file)
      end
      i = i + 1
    end
  end
  return found
end

local function animate(body, row, main, look)
  actions.LoadActionLogicData(row.LogicRes)
  actions.LogicDataOptimization(row.LogicRes, row.Id, main)
  local found = attacks(row.LogicRes, row.Id)
  if not main then
    -- A called person only runs in, strikes and leaves, but takes part in the poses at the end.
    for _, pose in ipairs { "walk", "winpose", "winpose_loop", "lose", "lose_loop" } do
      table.insert(found, actions.GetLogicDataByActor(row.LogicRes, pose))
    end
  end
  local all = actions.GetActorLogicDataList(row.Id, main, found)
  local animations = CS.ResourceManager.Instance:AddActorAnimation2D(body:Child("ActorAnim").Transform, row.AnimRes, all)
  animations:InitAnimation2D(row.LogicRes)
  animations:Get(CS.SpriteRenderer).Material:SetFloat("_PaletteIndex", look)
  for _, hook in pairs(row.HookObject) do
    animations.m_hooks:Add(hook)
  end
  return animations
end

return function(record)
  local row = CS.XlsxDataManager.Data.ActorConfig:Get(record.ActorID) or error("nobody is " .. record.ActorID, 2)
  local body = CS.ResourceManager.Instance:InstantiateTemplate("Logic/Actor", record.m_bornPos, record.m_bornDir)
  local animations = animate(body, row, not record.IsAssist, record.m_Info.ActorInfo.ActorSkin)
  local size = row.Scale > 0 and row.Scale or 1
  body.Transform.LocalScale = CS.Vector3(size, size, size)
  record.m_configScale, record.m_configHitW, record.m_configHitH = size, row.HitW, row.HitH

  local actor = CS.ActorProcess()
  actor:InitActor(body.Transform, animations, record)
  body:Get(CS.ActorComponent):InitComponent(record)
  CS.ActorManager.Instance:AddActorInfo(actor)
  actor:ResetToBornPoint()
  actor:ChangeActive(true)
  -- An actor does nothing before its first action.
  actor.m_stateManager:SendStandByActionCommand()
  return body
end
