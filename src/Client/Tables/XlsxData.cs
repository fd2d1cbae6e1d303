using Zvk.Schema;

namespace Zvk.Client.Tables;

/// <summary>The tables themselves.</summary>
public sealed class XlsxData
{
    public XlxsDataSceneConfig SceneConfig { get; } = new();
    public XlxsDataCompatNotch CompatNotch { get; } = new();

    public void LoadAll() { }
}

public sealed class XlxsDataSceneConfig
{
    public List<SceneConfig> Data { get; } = [];

    public SceneConfig? Get(string sceneName) => Data.Find(row => row.SceneName == sceneName);
}

public sealed class XlxsDataCompatNotch
{
    public List<CompatNotch> Data { get; } = [];

    public CompatNotch? Get(string model) => Data.Find(row => row.Model == model);
}
