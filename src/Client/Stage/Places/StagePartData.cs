using System.Xml.Linq;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Places;

/// <summary>One kind of parts: how they are stored, and those that stand on the stage.</summary>
public sealed class StagePartData
{
    /// <param name="script">The element with the part's own settings.</param>
    public delegate void OnReadXMLDelegate(Transform part, XElement script);

    public delegate void OnWriteXMLDelegate(Transform part, XElement script);

    public OnReadXMLDelegate? OnRead;
    public OnWriteXMLDelegate? OnWrite;

    /// <summary>What the stage editor calls the kind.</summary>
    public string EditTitle = "";

    /// <summary>The kind's template as files name it.</summary>
    public string AssetPath = "";
    public SceneObject? RootObj;

    /// <summary>In the order of the file.</summary>
    public readonly List<SceneObject> PartList = [];
}
