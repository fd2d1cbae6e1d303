using System.Xml.Linq;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Places;

/// <summary>One kind of parts: how it is stored, and the parts of this kind on the stage.</summary>
public sealed class StagePartData
{
    /// <param name="script">The element with the part's own settings.</param>
    public delegate void OnReadXMLDelegate(Transform part, XElement script);

    public delegate void OnWriteXMLDelegate(Transform part, XElement script);

    public OnReadXMLDelegate? OnRead;
    public OnWriteXMLDelegate? OnWrite;

    /// <summary>The name of the kind in the stage editor.</summary>
    public string EditTitle = "";

    /// <summary>The path with which files name the template of the kind.</summary>
    public string AssetPath = "";
    public SceneObject? RootObj;

    /// <summary>The parts in the order of the file.</summary>
    public readonly List<SceneObject> PartList = [];
}
