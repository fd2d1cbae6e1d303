namespace Zvk.Client.Combat.Actions;

/// <summary>The logic of every action, by actor.</summary>
public static class ActionLogicDataManager
{
    public static void InitLogicData() { }

    public static ActionLogicData? GetLogicData(string animName) => null;
}
