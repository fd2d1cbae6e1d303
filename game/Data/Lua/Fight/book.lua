-- The data of the rules about people, foes, skills and stages, combined from the game's tables and Fight/numbers.lua.
local numbers = require "Fight/numbers"
local data = CS.XlsxDataManager.Data

local book = { numbers = numbers, skills = {}, people = {}, foes = numbers.foes }

-- These moves hit magical armour: the fourth blow of each person, and kites.
local magic = { ["10004"] = true, ["10006"] = true }

-- Returns whom a skill reaches: the "first" or "last" in line, "all", or its "own" side.
local function reach(row)
  if row.Target < 0 then
    return "own"
  elseif row.Defense == "" then
    return "all"
  end
  return row.Target == 1 and "first" or "last"
end

for _, row in pairs(data.ActorSkill) do
  local skill = numbers.skills[row.SkillId] or error("Fight/numbers.lua has no skill " .. row.SkillId)
  skill.id, skill.actor, skill.reach, skill.armour = row.SkillId, row.ActorId, reach(row), {}
  for move in row.CmdStr:gmatch "%d+" do
    table.insert(skill.armour, magic[move] and "MagicalDefense" or "PhysicalDefense")
  end
  -- The last move may strike several times. All its blows hit the same armour.
  for blow = #skill.armour + 1, #skill.powers do
    skill.armour[blow] = skill.armour[#skill.armour]
  end
  book.skills[skill.id] = skill
end

-- The skills of a person: for "one" card, for "two" alike, as a special for a full "lamp", and as
-- a "call" while the person is on call.
for id, person in pairs(numbers.people) do
  person.id = id
  person.one = book.skills[data.ActorCombo:Get(id, 1, 0).SkillList[0]]
  person.two = book.skills[data.ActorCombo:Get(id, 2, 0).SkillList[0]]
  person.lamp = book.skills[data.ActorCombo:Get(id, 0, 1).SkillList[0]]
  book.people[id], book.people[person.name] = person, person
end
for _, row in pairs(data.ActorLink) do
  for _, person in pairs(numbers.people) do
    if person.onCall == row.Link[0].ActorID then
      person.call = book.skills[row.Link[0].SkillID]
    end
  end
end

for id, foe in pairs(book.foes) do
  foe.id = id
  for number, act in ipairs(foe.acts) do
    act.skill = book.skills[data.ActorCombo:Get(id, number, 0).SkillList[0]]
  end
end

-- Returns the waves of a stage, each a list of foes with their levels, the first in front.
function book.Waves(stage)
  local waves, row = {}, data.DungeonMonster:Get(stage)
  while row do
    local wave = {}
    for i, monster in pairs(row.MonsterId) do
      wave[#wave + 1] = { kind = book.foes[monster], level = row.Level[i] }
    end
    waves[#waves + 1] = wave
    row = row.NextDungeonId > 0 and data.DungeonMonster:Get(row.NextDungeonId)
  end
  return waves
end

return book
