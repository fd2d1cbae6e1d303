using System.Collections;
using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Scene;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Editors;

/// <summary>
/// The editor for fight codes, which are put together from blocks of commands. The script of the window "FCodeMain" sets the block that is
/// dragged; while it moves, the scene asks the script where it is.
/// </summary>
public sealed class EditFCode : SceneFightBase<EditFCode>
{
    public delegate bool Handler(SceneObject block);

    private const string WindowName = "FCodeMain";

    /// <summary>The block that is being dragged; the window's script sets it.</summary>
    public SceneObject? mOnDragObj;

    private Handler? _intersectsOutputArea;
    private Handler? _indexChanged;
    private Handler? _meetsFixedCommand;
    private Vector3 _lastPosition;

    public override void Enter()
    {
        if (LoadWindow(WindowName)?.m_luaInjector?.Sandbox is { } script)
        {
            _intersectsOutputArea = script.Get<Handler>("CheckIntersectOutputArea");
            _indexChanged = script.Get<Handler>("CheckIndexChanged");
            _meetsFixedCommand = script.Get<Handler>("IntersectWithFixedCommand");
        }
        CommandManager.Instance?.ResetActorActionCommand();
        ListenToFades();
        if (GetDataAs<bool>("Standalone/EnableDungeonChain") && GameLoading.Instance is { StageName: not "" } loading)
            SetData("WindowDungeon/DungeonId", StageNumber(loading.StageName));
        GameLogic.g_NetMode = NET_MODE.NM_LOCAL;
        NeverPauses = !GameLogic.IsLocalMode();
        GameLogic.g_InputMode = GameLogic.IsRoundMode() ? INPUT_MODE.IM_UI : INPUT_MODE.IM_Joystick;
    }

    public override IEnumerator Init()
    {
        yield return null;
        UIBaseProcess.Instance?.SetMultiTouch(true);
        UIBaseProcess.Instance?.SwitchUICameraProjection(orthographic: true);
    }

    public override void Tick(float delta)
    {
        UpdateSceneFade(delta);
        UpdateActorFade(delta);
        if (!EnableTick() || mOnDragObj.Alive() is not { } block)
            return;
        var position = block.Transform.LocalPosition;
        if (position.X != _lastPosition.X || position.Y != _lastPosition.Y)
            Follow(block);
        _lastPosition = block.Transform.LocalPosition;
    }

    private void Follow(SceneObject block)
    {
        // Both functions must always be called: each keeps track of the block.
        var isInOutput = _intersectsOutputArea?.Invoke(block) == true;
        var changed = _indexChanged?.Invoke(block) == true;
        if (isInOutput && changed)
            _meetsFixedCommand?.Invoke(block);
    }
}
