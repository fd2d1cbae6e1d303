using Zvk.Client.Core.Managers;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Client.Ui;

/// <summary>Marks what a step of the tutorial points at, and what it lets the player touch.</summary>
public sealed class TutorialIndicator : DelegatedBehaviour
{
    public int Id;
    public int Step;
    public string Uri = "";

    /// <summary>From this object down; empty for the object itself.</summary>
    public string HighlightPath = "";

    public string TargetPath = "";

    public static List<TutorialIndicator> AllIndicators { get; } = [];

    /// <summary>Null when the path leads nowhere.</summary>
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
