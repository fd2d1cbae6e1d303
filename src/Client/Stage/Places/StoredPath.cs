namespace Zvk.Client.Stage.Places;

/// <summary>How stage and scene files name templates: "Assets/AssetBundle/Logic/Scene/StageDoor.object".</summary>
public static class StoredPath
{
    public const string Prefix = "Assets/AssetBundle/";

    /// <summary>The ending of the path. Readers cut off as many characters without checking them.</summary>
    public const string Ending = ".object";

    public static string Of(string template) => Prefix + template + Ending;

    /// <summary>The template as the game asks for it; null when the path is too short to be one.</summary>
    public static string? TemplateOf(string path) => path.Length < Prefix.Length + Ending.Length ? null : path[Prefix.Length..^Ending.Length];
}
