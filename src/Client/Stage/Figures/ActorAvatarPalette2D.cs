using Zvk.Engine.Graphics;

namespace Zvk.Client.Stage.Figures;

/// <summary>The parts of a drawn figure that can be chosen.</summary>
public enum AvatarPart2D
{
    MIN = -1,
    CLOTHES = 0,
    MAX = 1,
}

/// <summary>The look of drawn figures: a choice is a row of their palette.</summary>
public sealed class ActorAvatarPalette2D : ActorAvatarBase
{
    private readonly List<SpriteRenderer> _renderers = [];

    public void InitAvatarPalette2D(string actor)
    {
        ClearData();
        mActor = actor;
    }

    public void ClearData()
    {
        mActor = "";
        _renderers.Clear();
    }

    public void AddSpriteRenderer(SpriteRenderer r) => _renderers.Add(r);

    public override void RebuildAvatar()
    {
        foreach (var renderer in _renderers)
            renderer.Material.SetFloat("_PaletteIndex", ChoiceOf((int)AvatarPart2D.CLOTHES));
    }

    protected override void InitAvatar() => mMaxPart = (int)AvatarPart2D.MAX;

    protected override void ChangeAvatar(int part, int id, bool imediately)
    {
        if (mActor != "" && imediately)
            RebuildAvatar();
    }

    protected override void OnDestroyed() => ClearData();
}
