namespace Zvk.Client.Core.Scripts;

/// <summary>A search result of the scripts' debug tool.</summary>
public sealed class SearchValueInfo
{
    public object? value;
    public string key = "";
    public LuaValueInfo? luaValueInfo;
}

/// <summary>The debug tool's description of a script value.</summary>
public sealed class LuaValueInfo;
