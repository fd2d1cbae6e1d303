-- Says how many days ago something was: "today", "yesterday" or the number of days.
local text = require "Common/text"

local days = {}

-- Returns the number of the day on which a time lies, by the calendar: at 0:10, a letter of 23:30 is from yesterday.
local function dateOf(time)
  return CS.GameTime.ToSeconds(CS.GameTime.UtcToLocal(time)) // 86400
end

function days.Since(time)
  local passed = dateOf(CS.GameTime.serverUtc) - dateOf(time)
  return passed < 1 and text "Letters_Today" or passed == 1 and text "Letters_Yesterday" or text("Letters_DaysAgo", passed)
end

return days
