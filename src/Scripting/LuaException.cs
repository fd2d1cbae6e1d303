namespace Zvk.Scripting;

/// <summary>
/// A script failed, or was asked for something it doesn't hold. The message names file and line and carries the stacks of both sides.
/// </summary>
public sealed class LuaException(string message) : Exception(message)
{
    /// <summary>A script raised it, so file and line stand in the message already.</summary>
    internal bool IsPlaced { get; init; }
}
