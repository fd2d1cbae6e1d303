namespace Zvk.Client.Stage.Places;

/// <summary>Builds stages from their files.</summary>
public static class LoaderStage
{
    /// <summary>The stage that is there now. Always the same object.</summary>
    public static readonly StageInfo g_StageInfo = new();

    public static void InitLoader() { }

    public static void ClearStage() => g_StageInfo.ClearInfo();
}
