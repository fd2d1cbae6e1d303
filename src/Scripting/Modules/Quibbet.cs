namespace Zvk.Scripting.Modules;

internal static class Quibbet
{
    public static readonly (string Name, int Function)[] Functions = [];
}
