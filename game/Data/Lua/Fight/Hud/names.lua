-- How people, creatures and skills of a fight are called, and what they say.
local text = require "Common/text"

local names = {}

-- Of a friend or foe as the rules know them, or of whoever waits to be called.
local function key(who)
  return who.kind and "creatures_" .. who.kind.name or "lamplighters_" .. (who.person or who).name
end

function names.Of(who)
  return text(key(who) .. "_name")
end

-- At one of these moments: "start", "special", "hurt", "win", "fall".
function names.Line(who, moment)
  return text(key(who) .. "_fight_" .. moment)
end

function names.Skill(skill)
  return text("skills_" .. skill.id .. "_name")
end

-- What it does, in a sentence.
function names.About(skill)
  return text("skills_" .. skill.id .. "_about")
end

return names
