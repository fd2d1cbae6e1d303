namespace Zvk.Widgets.Layout;

/// <summary>Arranges its children. Whoever adds, removes or resizes one calls <see cref="RepositionLater"/>.</summary>
public abstract class ChildLayout : Component
{
    /// <summary>The point of the arranged area that lies at this object's position.</summary>
    public Pivot pivot;

    /// <summary>Inactive children take no room.</summary>
    public bool skipInactive = true;

    public CallbackList onReposition = new();

    private bool _isDue = true;

    /// <summary>The children to arrange, in their order.</summary>
    public virtual List<SceneObject> GetChildList() => [.. Owner.Children.Where(child => !skipInactive || child.Active)];

    /// <summary>Arranges the children once at the end of this frame, however often it is called.</summary>
    public void RepositionLater() => _isDue = true;

    public void Reposition()
    {
        _isDue = false;
        Arrange(GetChildList());
        Owner.GetAbove<ScrollView>()?.InvalidateBounds();
        onReposition.Run();
    }

    private protected abstract void Arrange(List<SceneObject> children);

    protected override void BaseStart() => Reposition();

    protected override void BaseLateFrame()
    {
        if (_isDue)
            Reposition();
    }
}
