-- The camera of a cartoon's scene. Places are drawn for 16:9: on a wider screen it comes closer, until they fill it.

function Create()
  this.Owner:Get(CS.Camera).OrthographicSize = CS.UIBaseProcess.DesignAspect / CS.UIBaseProcess.AdaptedAspect
end

-- The window may change its shape in the middle of a clip.
Frame = Create
