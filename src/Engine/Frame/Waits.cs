namespace Zvk.Engine.Frame;

/// <summary>Something that ends some time later: a load, a request, a routine. A routine that yields it goes on when it is done.</summary>
public abstract class Pending
{
    public abstract bool IsDone { get; }
}

/// <summary>Yielded by a routine: go on once this much game time has passed.</summary>
public sealed record Seconds(float Length);

/// <summary>Yielded by a routine: go on once this much real time has passed, whatever the time scale.</summary>
public sealed record RealSeconds(float Length);

/// <summary>Yielded by a routine: go on after this frame has been drawn.</summary>
public sealed class EndOfFrame
{
    public static readonly EndOfFrame Instance = new();
}
