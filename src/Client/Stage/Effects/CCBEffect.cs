using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Effects;

/// <summary>A clip calls <see cref="OnShowEnd"/> when its show is over, and others hear it here.</summary>
public sealed class CCBEffect : Component
{
    public event Action? onShowEnd;

    public void OnShowEnd() => onShowEnd?.Invoke();
}
