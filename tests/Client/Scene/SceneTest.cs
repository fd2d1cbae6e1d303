using Zvk.Client.Scene;
using Zvk.Client.Tables;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Schema;
using Zvk.Tests.Client.Content;

namespace Zvk.Tests.Client.Scene;

/// <summary>The base of tests with a few scenes and all managers.</summary>
public abstract class SceneTest : GameTest
{
    protected SceneTest()
    {
        Add<SceneNoman>();
        Add<ScenePatch>();
        Add<SceneBalance>();
        Add<SceneCartoon>();
    }

    protected static GameGlobal Game => GameGlobal.Instance!;

    protected static void Add<T>() where T : Component, new() => Scenes.Add(typeof(T).Name, () => new SceneObject(typeof(T).Name).Add<T>());

    protected static void Open<T>() where T : Component
    {
        Scenes.Load(typeof(T).Name);
        Frames(1);
    }

    /// <summary>Sets the table row of a scene. Must be called before the scene is opened.</summary>
    protected static void Configure(SceneConfig row) => XlsxDataManager.Data!.SceneConfig.Fill(row);
}
