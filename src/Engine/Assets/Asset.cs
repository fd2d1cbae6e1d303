using Zvk.Engine.Objects;

namespace Zvk.Engine.Assets;

/// <summary>
/// Data that many objects share: a texture, a sound, a text. References to a destroyed one stay valid, and its users show nothing.
/// Memory outside of .NET is freed in <see cref="OnDestroyed"/>.
/// </summary>
public abstract class Asset : EngineObject
{
    /// <summary>Only the game's thread may call it.</summary>
    public void Destroy()
    {
        if (IsDestroyed)
            return;
        IsDestroyed = true;
        OnDestroyed();
    }

    protected virtual void OnDestroyed() { }
}
