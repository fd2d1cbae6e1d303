using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Effects;

/// <summary>Only a mark, which content looks for: the object points at something that can't be seen now.</summary>
public sealed class IndicatorOfTargetOffScreen : Component;
