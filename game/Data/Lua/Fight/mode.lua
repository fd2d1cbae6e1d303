-- With the pad, the first in line fights alone.
local set = this:GetData "FightInitInfo"
if set and set.pad then
  local config = this.Owner:Get(CS.FightConfig)
  config.m_GameMode = CS.GAME_MODE.GM_SINGLE
  config.m_TestActor = set.line and set.line[1] or 1002
end
