namespace Zvk.Client.Combat.Flow;

/// <summary>Something to do in a fight, under a number of its own.</summary>
/// <param name="immediate">When it is pushed, not with the next step.</param>
public abstract class Command(uint commandID, bool immediate)
{
    protected Command() : this(0, immediate: true) { }

    public uint CommandID => commandID;
    public bool Immediate => immediate;

    /// <summary>True when the command is to be written down as well, by <see cref="Serialize"/>.</summary>
    public abstract bool Execute();

    public virtual bool Serialize() => true;

    public virtual bool Undo() => true;

    public virtual bool Redo() => true;
}
