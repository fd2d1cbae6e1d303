-- What a player sees of a fight, for whoever plays it out. The windows "FightRound" and "FightMain" put their functions here. What nobody shows, or what
-- fails, is answered at once: so a fight goes on without pictures, too.
local shows = {}

local function atOnce(...)
  local words = table.pack(...)
  local done = words[words.n]
  if type(done) == "function" then
    done()
  end
end

return setmetatable({}, {
  __index = function(_, name)
    return shows[name] or atOnce
  end,
  __newindex = function(_, name, show)
    shows[name] = show and function(...)
      local results = table.pack(xpcall(show, debug.traceback, ...))
      if results[1] then
        return table.unpack(results, 2, results.n)
      end
      CS.GameDebug.LogWarning("GamePlay", results[2])
      return atOnce(...)
    end
  end,
})
