namespace Zvk.Client.Stage.Places;

/// <summary>Builds stages from their files.</summary>
public static class LoaderStage
{
    public static void InitLoader() { }
    public static void ClearStage() { }
}
