-- The numbers for fights that are in no table. Fight/rules.lua and Fight/pad.lua use them.
return {
  -- start: cards at the beginning. draw: new cards in each turn. most: the largest hand. copies: cards of each person in the stack.
  hand = { start = 4, draw = 1, drawAfterOneCard = 2, most = 7, copies = 4 },
  lamp = { full = 6, perCard = 1 },
  clock = 150, -- seconds

  -- Damage: the share that armour can't stop, how far luck changes it, and the chance and the factor of a lucky blow.
  least = 0.2, spread = 0.05, critical = 0.1, criticalTimes = 1.5,
  brisk = 1.3, -- a factor on the damage of friends who march in step
  grow = { Hp = 0.05, Attack = 0.1 }, -- how much stronger foes are for each level above the first

  -- How "By itself" rates a choice, in points of damage.
  auto = { card = -60, lamp = -200, kill = 100, daze = 40, breath = 500, heal = 0.8, low = 1.5, lowBelow = 0.4, brisk = 30, light = 30 },

  -- With the pad: "powers" of the three blows, for every person. Foes take only the share "hits" of the damage. A turn lasts
  -- "turn" seconds, also for everything that lasts some turns. Foes show a sign for "sign" seconds before they strike, one at a
  -- time, with the share "hurt" of their damage. Each third blow that lands lights "light" steps of the lamp.
  pad = { powers = { 1.0, 1.0, 1.6 }, turn = 3, sign = 0.7, hits = 0.6, hurt = 0.5, light = 2 },

  -- By their id in ActorConfig. "onCall" is the id of the same person while on call.
  people = {
    [1001] = { name = "mira", onCall = 1101, Hp = 950, Attack = 100, PhysicalDefense = 25, MagicalDefense = 15 },
    [1002] = { name = "tobo", onCall = 1102, Hp = 1200, Attack = 120, PhysicalDefense = 40, MagicalDefense = 15 },
    [1003] = { name = "ilse", onCall = 1103, Hp = 750, Attack = 90, PhysicalDefense = 5, MagicalDefense = 20 },
    [1004] = { name = "wren", onCall = 1104, Hp = 700, Attack = 80, PhysicalDefense = 10, MagicalDefense = 20 },
  },

  -- By their id in MonsterInfo. "count": turns until the first act, plus one for each foe of the same kind in front.
  -- "acts": the skills that ActorCombo has for 1, 2 and 3 cards, in turn, each "wait" turns after the last. "breath":
  -- players see the foe draw breath while it counts down, and a daze interrupts it. "voice": a sound of
  -- Common/variants.lua. "tall": the height of its eyes in units, if it can be hit above them.
  foes = {
    [2001] = { name = "dusk-moth", voice = "moth-speaks", Hp = 380, Attack = 150, PhysicalDefense = 0, MagicalDefense = 10, count = 2, acts = { { wait = 2 } } },
    [2002] = { name = "tin-crab", voice = "crab-speaks", tall = 2.6, Hp = 560, Attack = 300, PhysicalDefense = 40, MagicalDefense = 0, count = 3, acts = { { wait = 3 } } },
    [2003] = { name = "tide-bell", voice = "bell-speaks", Hp = 1700, Attack = 275, PhysicalDefense = 20, MagicalDefense = 20, count = 2, acts = { { wait = 2 }, { wait = 2 }, { wait = 2, breath = true } } },
  },

  -- By their id in ActorSkill. "powers" are factors on the attack, one for each blow. Further effects, which skills of foes don't have:
  --   daze     the target acts so many turns later
  --   toss     the target goes to the back, and has no physical armour until it has acted
  --   finish   a factor against dazed foes
  --   brisk    for so many turns all friends march in step
  --   draw     so many new cards
  --   light    so many more steps of the lamp
  --   heal     the weakest friend or all, by a factor on the attack
  skills = {
    [100101] = { powers = { 0.6, 0.6, 0.8 }, light = 1 }, -- Three strokes
    [100102] = { powers = { 0.8, 0.8, 1.2, 1.4 }, finish = 1.4 }, -- And another
    [100103] = { powers = { 2.2 }, daze = 1 }, -- Full flame
    [110101] = { powers = { 1.0, 1.0, 1.6, 2.0 } }, -- Just passing
    [100201] = { powers = { 1.8 } }, -- Flat of the peel
    [100202] = { powers = { 1.0, 1.8 }, daze = 1, toss = true }, -- Mind your backs
    [100203] = { powers = { 1.7, 1.7, 2.6 }, daze = 1, toss = true }, -- The whole batch
    [110201] = { powers = { 2.4 }, heal = { all = 1.0 }, daze = 1, toss = true }, -- Second breakfast
    [100301] = { powers = { 1.9 } }, -- Paper kite
    [100302] = { powers = { 1.9 } }, -- The whole string
    [100303] = { powers = { 3.2 }, draw = 2 }, -- Kite weather
    [110301] = { powers = { 2.4 } }, -- Look up
    [100401] = { powers = { 0.7, 0.7 }, heal = { weakest = 1.2 } }, -- Short roll
    [100402] = { powers = { 0.0 }, heal = { all = 2.9 } }, -- Deep breath
    [100403] = { powers = { 0.0 }, heal = { all = 3.2 }, brisk = 4 }, -- Town march
    [110401] = { powers = { 0.0 }, heal = { all = 3.0 }, brisk = 2 }, -- From the top
    [200101] = { powers = { 1.0 } }, -- A sip
    [200201] = { powers = { 1.0 } }, -- Pinch of salt
    [200301] = { powers = { 1.4 } }, -- Anchor
    [200302] = { powers = { 1.0 } }, -- High water
    [200303] = { powers = { 1.9 } }, -- Closing bell
  },
}
