-- How many there are of each sound that has a number: "card-deal-1" to "card-deal-3". Whoever adds one counts it here.
return {
  ["bell-speaks"] = 3, ["card-choose"] = 2, ["card-deal"] = 3, ["card-lay"] = 3, ["coin"] = 3, ["count-fall"] = 3, ["crab-speaks"] = 3, ["healed"] = 3,
  ["kite-hit"] = 3, ["kite-throw"] = 3, ["lamp"] = 6, ["moth-speaks"] = 3,
}
