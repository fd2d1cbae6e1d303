namespace Zvk.Client.Combat.Flow;

/// <summary>A command in a fight, with a number of its own.</summary>
/// <param name="immediate">Run it when it is pushed, not in the next step.</param>
public abstract class Command(uint commandID, bool immediate)
{
    protected Command() : this(0, immediate: true) { }

    public uint CommandID => commandID;
    public bool Immediate => immediate;

    /// <summary>Runs the command. Returns true when it is also to be recorded, with <see cref="Serialize"/>.</summary>
    public abstract bool Execute();

    public virtual bool Serialize() => true;

    public virtual bool Undo() => true;

    public virtual bool Redo() => true;
}
