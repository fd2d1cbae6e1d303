namespace Zvk.Engine.Assets;

/// <summary>
/// A file of any bytes: a script, a table, a text. Its name keeps the source's upper and lower case, since it may serve as a key.
/// </summary>
public sealed class TextAsset : Asset
{
    public TextAsset(string name, byte[] bytes)
    {
        Name = name;
        Bytes = bytes;
    }

    /// <summary>Shared by all users, who must not change them.</summary>
    public byte[] Bytes { get; }

    internal static Finish Read(BundleFile file)
    {
        var text = new TextAsset(file.AssetName, file.Payload.ToArray());
        return () => text;
    }
}
