namespace Zvk.Widgets;

/// <summary>Something that a sequence can play: a tween, a wait, a routine.</summary>
public interface IPlay
{
    /// <summary>Called when the item has ended by itself.</summary>
    CallbackList OnEnd { get; }

    void Begin();
}
