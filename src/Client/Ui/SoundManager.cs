using Zvk.Client.Core;

namespace Zvk.Client.Ui;

/// <summary>Plays music and sounds.</summary>
public sealed class SoundManager : SingletonBehaviour<SoundManager>
{
    public void CleanUpSoundClip() { }
}
