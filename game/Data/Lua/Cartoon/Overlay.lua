-- Shows only those controls over a cartoon clip that do something now: the sign to tap while the next line waits for a
-- tap, and a small button to skip where somebody speaks without waiting.

local place = this.Owner:Child("WindowSize/Template")
local tap = place:Child("LabelPanel/Talk/TitleBG/Tap")
local clip

function Start()
  clip = this.Owner:GetAbove(CS.CartoonClip)
  place:Child("RIGHT/BtnSkipSmall").Active = not clip:IsBlock() and clip.Owner:GetBelow(CS.EmoteSequencePlayer) ~= nil
end

function Frame()
  tap.Active = clip.m_EmoteActor ~= nil and clip.m_EmoteActor.IsWaiting
end
