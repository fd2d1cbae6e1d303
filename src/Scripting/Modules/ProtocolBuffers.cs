namespace Zvk.Scripting.Modules;

internal static class ProtocolBuffers
{
    public static readonly (string Name, int Function)[] Functions = [];
}
