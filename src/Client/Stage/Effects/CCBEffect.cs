using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Effects;

/// <summary>An animation clip calls <see cref="OnShowEnd"/> at its end, which raises the event.</summary>
public sealed class CCBEffect : Component
{
    public event Action? onShowEnd;

    public void OnShowEnd() => onShowEnd?.Invoke();
}
