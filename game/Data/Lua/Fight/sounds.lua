-- Loads all sounds before a fight, so that none is loaded in the middle of a blow.
return function()
  local manager = CS.SoundManager.Instance
  manager:GetSoundClip "Music/win"
  manager:GetSoundClip "Music/lose"
  for _, path in pairs(CS.ResourceManager.Instance:FindAll "Audio/Sound/") do
    manager:GetSoundClip(path:sub(#"Audio/" + 1))
  end
end
