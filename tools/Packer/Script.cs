using KeraLua;

namespace Zvk.Packer;

/// <summary>Scripts lie in the game as they were written, but only those that compile.</summary>
public static class Script
{
    public static byte[] Read(string file)
    {
        var source = File.ReadAllBytes(file);
        using var lua = new Lua(openLibs: false);
        if (lua.LoadBuffer(source, "=") == LuaStatus.OK)
            return source;
        // ":3: unexpected symbol near 'end'"
        var complaint = lua.ToString(-1).Split(':', 3);
        throw new Mistake(file, int.Parse(complaint[1]), complaint[2].Trim());
    }
}
