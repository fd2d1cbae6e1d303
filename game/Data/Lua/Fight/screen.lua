-- The functions that show a fight to the player, for the scripts that play it out. The windows "FightRound" and "FightMain" set
-- them. A function that isn't set, or that fails, calls back at once: so a fight also goes on without pictures.
local shows = {}

local function callBack(...)
  local arguments = table.pack(...)
  local done = arguments[arguments.n]
  if type(done) == "function" then
    done()
  end
end

return setmetatable({}, {
  __index = function(_, name)
    return shows[name] or callBack
  end,
  __newindex = function(_, name, show)
    shows[name] = show and function(...)
      local results = table.pack(xpcall(show, debug.traceback, ...))
      if results[1] then
        return table.unpack(results, 2, results.n)
      end
      CS.GameDebug.LogWarning("GamePlay", results[2])
      return callBack(...)
    end
  end,
})
