using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Figures;

/// <summary>The look of a figure, which is chosen part by part. Derived classes decide what a choice changes.</summary>
public abstract class ActorAvatarBase : Component
{
    private const string Tag = "Actor";

    private int[] _parts = [];

    /// <summary>The name of the actor; empty when there is none.</summary>
    protected string mActor = "";
    protected int mMaxPart;

    protected override void BaseCreated()
    {
        InitAvatar();
        _parts = new int[mMaxPart];
    }

    /// <summary>Sets the number of parts.</summary>
    protected virtual void InitAvatar() { }

    /// <summary>Shows the choices for all parts.</summary>
    public virtual void RebuildAvatar() { }

    protected virtual void ChangeAvatar(int part, int id, bool imediately) { }

    /// <summary>Sets and shows the choices for all parts. A list of another length is ignored.</summary>
    public void BuildFromList(int[] p)
    {
        if (p.Length != mMaxPart)
            return;
        for (var part = 0; part < p.Length; part++)
            ChangePart(part, p[part], false);
        RebuildAvatar();
    }

    /// <summary>
    /// Chooses the look of a part, to be shown at once or with the next <see cref="RebuildAvatar"/>. Returns false when nothing changes.
    /// </summary>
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
