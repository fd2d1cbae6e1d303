namespace Zvk.Client.Core;

/// <summary>Owner of the game's one script state.</summary>
public sealed class LuaManager : SingletonBehaviour<LuaManager>
{
    public void GarbageCollect() { }
}
