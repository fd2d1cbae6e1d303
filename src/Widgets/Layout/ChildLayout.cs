namespace Zvk.Widgets.Layout;

/// <summary>Gives its children their places. Whoever changes them says so.</summary>
public abstract class ChildLayout : Component
{
    /// <summary>The point of the whole that sits at this object's own place.</summary>
    public Pivot pivot;

    /// <summary>Children that are switched off take no room.</summary>
    public bool skipInactive = true;

    public CallbackList onReposition = new();

    private bool _due = true;

    /// <summary>The children that have a place, in their order.</summary>
    public virtual List<SceneObject> GetChildList() => [.. Owner.Children.Where(child => !skipInactive || child.Active)];

    /// <summary>Lays out at the end of this frame, however often it is asked for.</summary>
    public void RepositionLater() => _due = true;

    public void Reposition()
    {
        _due = false;
        Arrange(GetChildList());
        Owner.GetAbove<ScrollView>()?.InvalidateBounds();
        onReposition.Run();
    }

    private protected abstract void Arrange(List<SceneObject> children);

    protected override void BaseStart() => Reposition();

    protected override void BaseLateFrame()
    {
        if (_due)
            Reposition();
    }
}
