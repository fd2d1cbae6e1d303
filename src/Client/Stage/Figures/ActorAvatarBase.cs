using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Figures;

/// <summary>A look that is chosen part by part. What a choice changes is up to the kind of figure.</summary>
public abstract class ActorAvatarBase : Component
{
    private const string Tag = "Actor";

    private int[] _parts = [];

    /// <summary>Whom it belongs to; empty for nobody.</summary>
    protected string mActor = "";
    protected int mMaxPart;

    protected override void BaseCreated()
    {
        InitAvatar();
        _parts = new int[mMaxPart];
    }

    /// <summary>Says how many parts there are.</summary>
    protected virtual void InitAvatar() { }

    /// <summary>Shows all that is chosen.</summary>
    public virtual void RebuildAvatar() { }

    protected virtual void ChangeAvatar(int part, int id, bool imediately) { }

    /// <summary>A choice for each part; any other number of them is no list for this figure.</summary>
    public void BuildFromList(int[] p)
    {
        if (p.Length != mMaxPart)
            return;
        for (var part = 0; part < p.Length; part++)
            ChangePart(part, p[part], false);
        RebuildAvatar();
    }

    /// <summary>False when nothing changes. Not at once means with the next <see cref="RebuildAvatar"/>.</summary>
    public bool ChangePart(int part, int id, bool imediately)
    {
        if (part < 0 || part >= mMaxPart)
        {
            GameDebug.LogWarning(Tag, part);
            return false;
        }
        if (id < 0)
        {
            GameDebug.LogWarning(Tag, id);
            return false;
        }
        if (_parts[part] == id)
            return false;
        _parts[part] = id;
        ChangeAvatar(part, id, imediately);
        return true;
    }

    protected int ChoiceOf(int part) => _parts[part];
}
