-- Adapts the camera of a cartoon's scene to the screen. Scenes are drawn for 16:9: on a wider screen the camera shows
-- less of their height, so that they still fill the width.

function Create()
  this.Owner:Get(CS.Camera).OrthographicSize = CS.UIBaseProcess.DesignAspect / CS.UIBaseProcess.AdaptedAspect
end

-- In every frame, because the window may change its shape during a clip.
Frame = Create
