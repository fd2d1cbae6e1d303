-- Plays one of the game's sounds. Of "card-deal-1" to "card-deal-3" any: sound("card-deal", 3). These dice are not those of the rules.
return function(name, variants)
  CS.SoundManager.Instance:PlaySound("Sound/" .. (variants and name .. "-" .. CS.Chance.Below(variants) + 1 or name))
end
