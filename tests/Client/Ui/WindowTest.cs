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

/// <summary>The managers that windows need, and windows whose scripts write down what they are told.</summary>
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

    /// <summary>What the scripts were told, in order.</summary>
    protected List<string> Heard { get; } = [];

    protected static UIWindowManager Windows => UIWindowManager.Instance!;

    /// <summary>
    /// Puts a window of two panels into the game. Its script tells each hook's name, but for the updates'. It may take its
    /// time to close.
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

    /// <summary>What was heard since the last time.</summary>
    protected string[] Take()
    {
        string[] heard = [.. Heard];
        Heard.Clear();
        return heard;
    }

    private static void Put(string path, Asset asset) => ResourceManager.Instance!.CacheResource($"assetbundle/{path.ToLowerInvariant()}", null, asset);
}
