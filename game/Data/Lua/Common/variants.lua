-- The number of variants of each sound that has several, such as "card-deal-1" to "card-deal-3".
-- When you add one, raise the number.
return {
  ["bell-speaks"] = 3, ["card-choose"] = 2, ["card-deal"] = 3, ["card-lay"] = 3, ["coin"] = 3, ["count-fall"] = 3, ["crab-speaks"] = 3,
  ["furniture-lift"] = 3, ["furniture-set"] = 3, ["furniture-turn"] = 3, ["healed"] = 3, ["kite-hit"] = 3, ["kite-throw"] = 3, ["lamp"] = 6, ["moth-speaks"] = 3,
}
