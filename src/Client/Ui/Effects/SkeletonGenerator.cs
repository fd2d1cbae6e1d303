using System.Numerics;
using Zvk.Client.Core.Objects;
using Zvk.Engine.Objects;
using Zvk.Engine.Puppets;

namespace Zvk.Client.Ui.Effects;

/// <summary>Shows a puppet among widgets, which is posed while the game runs. A pixel of its drawing is a unit of the interface.</summary>
public sealed class SkeletonGenerator : PanelFollower
{
    public delegate void UpdateRenderDelegate();

    private const string Layer = "UI";

    /// <summary>Called after each check of its place among the widgets.</summary>
    public UpdateRenderDelegate? updateRenderFunc;

    private PuppetPlayer? _skeleton;

    public PuppetPlayer? m_skeleton => _skeleton.Alive();

    protected override bool HasContent => m_skeleton is not null;

    /// <summary>Shows another puppet in place of the last; null shows none.</summary>
    public PuppetPlayer? SetSkeleton(Puppet? asset)
    {
        if (m_skeleton is { } shown)
        {
            if (shown.Puppet == asset)
                return shown;
            shown.Owner.Destroy();
        }
        _skeleton = null;
        if (!asset.IsAlive())
            return null;
        var holder = new SceneObject(asset.Name, Owner);
        holder.Transform.LocalScale = new Vector3(100);
        _skeleton = holder.Add<PuppetPlayer>(player => player.Puppet = asset);
        GameUtility.SetRenderLayer(holder, Layer);
        BeginFollowing();
        return _skeleton;
    }

    protected override void TakeOrder(int order) => _skeleton!.SortingOrder = order;
    protected override void TakeQueue(int queue) => _skeleton!.Material.RenderQueue = queue;
    protected override void TakeAlpha(float alpha) => _skeleton!.Fade = alpha;

    private protected override void UpdateRender()
    {
        base.UpdateRender();
        updateRenderFunc?.Invoke();
    }
}
