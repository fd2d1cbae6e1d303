using Zvk.Engine.Audio;
using Zvk.Engine.Templates;

namespace Zvk.Client.Ui.Cartoons;

/// <summary>A voice and a subtitle that start at a certain time of a clip.</summary>
[OwnedData]
public sealed class CartoonTextInfo
{
    /// <summary>Seconds after the black cover has faded out.</summary>
    public float startTime;

    /// <summary>The key of the text, perhaps after the speaker and a comma. An empty one removes the subtitle.</summary>
    public string textTag = "";

    public AudioClip? clip;
}
