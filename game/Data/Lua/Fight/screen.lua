-- What a player sees of a fight with cards, for whoever plays it out. The window "FightRound" puts its own functions here; without it every question is
-- answered at once, so a fight goes on without pictures.
local screen = {}

local function atOnce(...)
  local words = table.pack(...)
  local done = words[words.n]
  if type(done) == "function" then
    done()
  end
end

setmetatable(screen, { __index = function() return atOnce end })

return screen
