-- What a fight asks is answered by Fight/round.lua, or with the pad by Fight/pad.lua.
local set = this:GetData "FightInitInfo"
CS.LuaManager.Instance:DoAsset(set and set.pad and "Fight/pad" or "Fight/round", _ENV)
