namespace Zvk.Engine.Assets;

/// <summary>Any bytes: scripts, tables, texts. Its name has the letter case of the source, since names can be keys.</summary>
public sealed class TextAsset : Asset
{
    public TextAsset(string name, byte[] bytes)
    {
        Name = name;
        Bytes = bytes;
    }

    /// <summary>Shared by all users: not to be changed.</summary>
    public byte[] Bytes { get; }

    internal static Finish Read(BundleFile file)
    {
        var text = new TextAsset(file.AssetName, file.Payload.ToArray());
        return () => text;
    }
}
