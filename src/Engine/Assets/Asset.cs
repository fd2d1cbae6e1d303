using Zvk.Engine.Objects;

namespace Zvk.Engine.Assets;

/// <summary>
/// Something that many objects share: a texture, a sound, a text. Destroyed, it stays a valid reference and its users
/// show nothing. What it holds outside of managed memory goes in <see cref="OnDestroyed"/>.
/// </summary>
public abstract class Asset : EngineObject
{
    /// <summary>On the game's thread.</summary>
    public void Destroy()
    {
        if (IsDestroyed)
            return;
        IsDestroyed = true;
        OnDestroyed();
    }

    protected virtual void OnDestroyed() { }
}
