-- The cartoon of the first evening, in a scene of its own.
local settings = require "Town/settings"

local cartoon = {}

-- Its number in the table CartoonConfig.
cartoon.FirstEvening = 1

local function go(scene)
  CS.GameGlobal.Instance:ChangeLevel(scene)
end

function cartoon.Show()
  CS.DataBindingManager.Instance.DefaultDataBinding:SetData("SceneContext/SceneCartoon", "Cartoon")
  go "SceneCartoon"
end

-- Whoever comes for the first time sees the cartoon on the way.
function cartoon.EnterTown()
  if CS.ConfigDataManager.Instance.Preferences.firstEvening then
    go "SceneCity"
  else
    cartoon.Show()
  end
end

-- Remembers that it has been seen.
function cartoon.Leave()
  settings.Change(function(preferences) preferences.firstEvening = true end)
  go "SceneCity"
end

return cartoon
