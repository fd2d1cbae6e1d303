-- Loads sounds before a fight, so that none is loaded in the middle of a blow: all but those in folders below "Audio/Sound".
return function()
  local manager = CS.SoundManager.Instance
  manager:GetSoundClip "Music/win"
  manager:GetSoundClip "Music/lose"
  for _, path in pairs(CS.ResourceManager.Instance:FindAll "Audio/Sound/") do
    local name = path:match "^Audio/(Sound/[^/]+)$"
    if name then
      manager:GetSoundClip(name)
    end
  end
end
