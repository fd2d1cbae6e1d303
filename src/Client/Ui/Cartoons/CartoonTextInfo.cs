using Zvk.Engine.Audio;
using Zvk.Engine.Templates;

namespace Zvk.Client.Ui.Cartoons;

/// <summary>A voice and a subtitle at some moment of a clip.</summary>
[OwnedData]
public sealed class CartoonTextInfo
{
    /// <summary>In seconds after the cover has gone.</summary>
    public float startTime;

    /// <summary>The text's key, which may stand behind the speaker and a comma; empty takes the subtitle away.</summary>
    public string textTag = "";

    public AudioClip? clip;
}
