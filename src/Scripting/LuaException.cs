namespace Zvk.Scripting;

/// <summary>
/// A script failed, or a value doesn't have the type that was asked for. The message names file and line and has the stack traces of Lua
/// and C#.
/// </summary>
public sealed class LuaException(string message) : Exception(message)
{
    /// <summary>A script raised the error, so the message already has file and line.</summary>
    internal bool IsPlaced { get; init; }
}
