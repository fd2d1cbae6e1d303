-- Chooses for whoever lets the game play.

-- "data" is the rules' fight. Gives one of its choices.
function bevtreeUpdate(param, data)
  return data:Best()
end
