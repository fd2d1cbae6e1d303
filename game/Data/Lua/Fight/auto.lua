-- Chooses the cards for players who let the game play by itself.

-- "data" is the fight of the rules. Returns one of its choices.
function bevtreeUpdate(param, data)
  return data:Best()
end
