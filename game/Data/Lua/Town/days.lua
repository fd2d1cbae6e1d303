-- Says how many days ago something was: "today", "yesterday" or the number of days.
local text = require "Common/text"

local days = {}

function days.Since(time)
  local passed = (CS.GameTime.serverUtc - time) // 86400
  return passed < 1 and text "Letters_Today" or passed == 1 and text "Letters_Yesterday" or text("Letters_DaysAgo", passed)
end

return days
