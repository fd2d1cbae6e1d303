using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Effects;

/// <summary>Only marks its object for scripts: it points at something that is off the screen.</summary>
public sealed class IndicatorOfTargetOffScreen : Component;
