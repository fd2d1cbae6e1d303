using System.Text;
using Zvk.Client.Content;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Tables;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Animation;
using Zvk.Engine.Assets;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Schema;
using Zvk.Tests.Client.Content;

namespace Zvk.Tests.Client.Ui;

/// <summary>Starts the managers that windows need, and defines windows whose scripts record which of their hooks are called.</summary>
public abstract class WindowTest : GameTest
{
    private readonly List<UIWindowConfig> _rows = [];

    protected WindowTest()
    {
        var facade = AppFacade.Instance;
        facade.StartUp(new SceneObject("Game"));
        facade.AddManager<ResourceManager>();
        facade.AddManager<UIBaseProcess>();
        facade.AddManager<LuaManager>();
        facade.AddManager<GameEvent>();
        facade.AddManager<XlsxDataManager>();
        facade.AddManager<DataBindingManager>();
        facade.AddManager<UIWindowManager>();
        LuaManager.Instance!.Env!.Globals.Set("tell", (Action<string>)Heard.Add);
    }

    /// <summary>The windows and hooks that were called, in order.</summary>
    protected List<string> Heard { get; } = [];

    protected static UIWindowManager Windows => UIWindowManager.Instance!;

    /// <summary>
    /// Adds a window with two panels to the game. Its script reports the name of each hook that is called, except those of every frame.
    /// Its closing animation lasts the given seconds.
    /// </summary>
    protected void Define(UIWindowConfig row, string script = "", float closing = 0)
    {
        var clip = new AnimationClip("Close", [], length: closing);
        var template = TemplateText.Parse(row.Name, $"""
            {row.Name}
              [Panel]
              [LuaInjector]
                m_luaScriptPath: Window/{row.Name}
              [UILuaWindow]
              [StateAnimator]
                States:
                  - Name: {(closing > 0 ? "Close" : "Wait")}
                    Clip: Close
              Inner
                [Panel]
                [Widget]
            """, static _ => null);
        Put($"Window/{row.Name}/{row.Name}", new Template(template, row.Name, (_, _) => clip));
        Put($"Data/Lua/Window/{row.Name}", new TextAsset(row.Name, Encoding.UTF8.GetBytes($$"""
            for _, hook in ipairs { "SetupWindow", "InitWindow", "SaveContext", "LoadContext", "BackWindow", "UninitWindow", "DestroyWindow" } do
              _ENV[hook] = function() tell("{{row.Name}} " .. hook) end
            end
            function Focus(on) tell("{{row.Name}} Focus " .. tostring(on)) end
            {{script}}
            """)));
        _rows.Add(row);
        XlsxDataManager.Data!.UIWindowConfig.Fill([.. _rows]);
    }

    protected static UILuaWindow Open(string name) => Windows.AcquireWindow(name)!;

    /// <summary>The hooks that were called since this method was last called.</summary>
    protected string[] Take()
    {
        string[] heard = [.. Heard];
        Heard.Clear();
        return heard;
    }

    private static void Put(string path, Asset asset) => ResourceManager.Instance!.CacheResource($"assetbundle/{path.ToLowerInvariant()}", null, asset);
}
