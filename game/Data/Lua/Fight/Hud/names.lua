-- The names and lines of people, creatures and skills in a fight.
local text = require "Common/text"

local names = {}

-- "who" is a friend or foe of the rules, or the person who is on call.
local function key(who)
  return who.kind and "creatures_" .. who.kind.name or "lamplighters_" .. (who.person or who).name
end

function names.Of(who)
  return text(key(who) .. "_name")
end

-- Returns what somebody says at one of these moments: "start", "special", "hurt", "win", "fall". Foes only speak at "special".
function names.Line(who, moment)
  return text(key(who) .. "_fight_" .. moment)
end

function names.Skill(skill)
  return text("skills_" .. skill.id .. "_name")
end

-- Returns a sentence about what the skill does.
function names.About(skill)
  return text("skills_" .. skill.id .. "_about")
end

return names
