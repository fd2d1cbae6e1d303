-- Remembers who has signed in. "Stay signed in" saves the token of the session for the next start, never the password.
local session = {}

-- The file lies in the user's own folder, where nobody else can read it.
local function file()
  return CS.ResourceManager.Instance:GetWritablePath("Session")
end

function session.Kept()
  local kept = CS.LuaManager.Instance:LoadFromFile(file())
  return kept and kept.token and kept
end

function session.Keep(name, token)
  CS.LuaManager.Instance:SaveToFile({ name = name, token = token }, file())
end

function session.Forget()
  CS.ResourceManager.Instance:DeleteFile(file())
end

return session
