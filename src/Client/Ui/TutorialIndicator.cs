using Zvk.Client.Core.Managers;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Client.Ui;

/// <summary>Names the object that a step of the tutorial highlights, and the one that it lets the player touch.</summary>
public sealed class TutorialIndicator : DelegatedBehaviour
{
    public int Id;
    public int Step;
    public string Uri = "";

    /// <summary>A path below this object; empty for the object itself.</summary>
    public string HighlightPath = "";

    public string TargetPath = "";

    public static List<TutorialIndicator> AllIndicators { get; } = [];

    /// <summary>Null if there is no object at the path.</summary>
    [Momentary]
    public SceneObject? Highlight { get; set; }

    [Momentary]
    public SceneObject? Target { get; set; }

    public static TutorialIndicator? Get(int id, int step) => AllIndicators.Find(indicator => indicator.Id == id && indicator.Step == step);

    protected override void OnCreated()
    {
        Highlight = Find(HighlightPath);
        Target = Find(TargetPath);
        AllIndicators.Add(this);
    }

    protected override void OnDestroyed() => AllIndicators.Remove(this);

    private SceneObject? Find(string path) => path == "" ? Owner : Owner.Child(path);
}
