using System.Numerics;
using Zvk.Client.Scene;
using Zvk.Client.Start;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Platform;

namespace Zvk.Tests.Client.Stage.Editors;

/// <summary>The game in edit mode, with an empty folder for its sources.</summary>
public abstract class EditorTest : GameTest
{
    private readonly Window _window = TestWindow.Take();

    protected EditorTest()
    {
        Folders.Source = Path.Combine(Folders.Persistent, "Source");
        GameGlobal.g_EditMode = true;
        GameGlobal.InitGlobal();
    }

    public override void Dispose()
    {
        base.Dispose();
        _window.Leave();
        GC.SuppressFinalize(this);
    }

    /// <summary>Opens one of the editors' scenes, and runs some frames until it has started.</summary>
    protected static void Open(string scene, string? template = null)
    {
        Scenes.Add(scene, Startup.FindScene(template ?? scene, scene)!);
        Scenes.Load(scene);
        Frames(3);
    }

    /// <summary>A point of the window, in hundredths of its size from the upper left corner.</summary>
    protected static Vector2 At(float x, float y) => new(Screen.Width * x / 100, Screen.Height * (1 - y / 100));

    protected static void Press(float x, float y)
    {
        InputFeed.MoveMouse(At(x, y));
        InputFeed.Press(MouseButton.Left);
        InputFeed.Release(MouseButton.Left);
        Frames(3);
    }
}
