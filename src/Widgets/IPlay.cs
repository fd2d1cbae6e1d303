namespace Zvk.Widgets;

/// <summary>An item of a sequence: tweens, waits, routines.</summary>
public interface IPlay
{
    /// <summary>Called when the item has ended by itself.</summary>
    CallbackList OnEnd { get; }

    void Begin();
}
