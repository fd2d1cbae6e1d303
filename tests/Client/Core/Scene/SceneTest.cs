using Zvk.Client.Content;
using Zvk.Client.Core.Scene;
using Zvk.Client.Core.Start;
using Zvk.Client.Tables;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Schema;
using Zvk.Tests.Client.Content;

namespace Zvk.Tests.Client.Core.Scene;

/// <summary>A game with its managers and a few scenes.</summary>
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

    /// <summary>A row for a scene, which must exist before the scene does.</summary>
    protected static void Configure(SceneConfig row) => XlsxDataManager.Data!.SceneConfig.Fill(row);
}
