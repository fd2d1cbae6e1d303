using System.Globalization;
using System.Numerics;
using Zvk.Client.Combat.Actions.Tracks;
using Zvk.Client.Core.Filters;
using Zvk.Client.Core.Time;
using Zvk.Client.Scene;
using Zvk.Client.Stage.Places;
using Zvk.Scripting;

namespace Zvk.Client.Combat.Flow;

/// <summary>
/// What the scene of a fight and the editor of fight codes have in common: pausing, and fading actors and the front of the stage.
/// </summary>
public abstract class SceneFightBase<T> : SceneBase<T> where T : SceneFightBase<T>
{
    /// <summary>Seconds by which a new fade of actors is advanced at once, so that it can be seen immediately.</summary>
    private const float FirstStep = 0.03f;

    /// <summary>The offset that moves scenery out of sight when the player has switched it off.</summary>
    private static readonly Vector3 _outOfSight = new(0, 1000, 0);

    /// <param name="Speed">The change of the opacity in a second; 0 when the fade has ended.</param>
    /// <param name="Type">A <see cref="Schema.SceneFadeEnum"/>, which the events pass on.</param>
    private readonly record struct Fade(bool Visible, float Speed, int Type, float Alpha)
    {
        public static readonly Fade None = new(Visible: true, 0, 0, 1);

        public Fade Begin(bool visible, float duration, int type) => new(visible, duration == 0 ? 1 : 1 / duration, type, Alpha);

        public Fade Step(float delta)
        {
            var alpha = Alpha + (Visible ? Speed : -Speed) * delta;
            return this with { Alpha = Math.Clamp(alpha, 0, 1), Speed = alpha is < 0 or > 1 ? 0 : Speed };
        }
    }

    private Fade _front = Fade.None;
    private Fade _actors = Fade.None;
    private bool _paused;

    /// <summary>The fight runs on a server, which a pause here can't stop.</summary>
    protected bool NeverPauses { get; set; }

    public bool EnableTick() => !_paused || NeverPauses;

    public bool IsGamePause() => _paused;

    public void PauseGame(bool pause)
    {
        _paused = pause;
        if (!NeverPauses)
            GameTime.timeScale = pause ? 0 : 1;
    }

    /// <summary>Shows or hides the front of the stage, which stands before the actors.</summary>
    public void OnSceneFade(bool visible, float duration, int type)
    {
        _front = _front with { Speed = 0 };
        if (visible == _front.Visible)
            return;
        if (LoaderStage.g_RootFront is { } front)
            front.Active = visible;
        _front = _front.Begin(visible, duration, type);
    }

    public void OnActorFade(bool visible, float duration, int type)
    {
        _actors = _actors.Begin(visible, duration, type);
        UpdateActorFade(FirstStep);
    }

    public void UpdateSceneFade(float delta)
    {
        if (_front.Speed == 0)
            return;
        _front = _front.Step(delta);
        FightEvents.SceneAlpha.Broadcast(_front.Alpha, _front.Type);
        ShowFront(_front.Alpha);
    }

    public void UpdateActorFade(float delta)
    {
        if (_actors.Speed == 0)
            return;
        _actors = _actors.Step(delta);
        FightEvents.ActorAlpha.Broadcast(_actors.Alpha, _actors.Type);
    }

    /// <summary>Applies the player's choice of picture effects and optional scenery.</summary>
    public void OnGamePreferencesChanged(LuaTable? table)
    {
        foreach (var bloom in Owner.GetAllBelow<Bloom>(includeInactive: true))
            bloom.Enabled = IsOn("postEffect");
        foreach (var smoothing in Owner.GetAllBelow<Antialiasing>(includeInactive: true))
            smoothing.Enabled = IsOn("antiAlias");
        var shown = IsOn("sceneEffect");
        foreach (var part in LoaderStage.PartsOf<StageStatic>(STAGE_PART.Static))
        {
            if (part.group != 0)
                part.mBaseModel?.Transform.LocalPosition = shown ? Vector3.Zero : _outOfSight;
        }

        bool IsOn(string setting) => table?.Find($"runtimeSettings.{setting}", 0) != 0;
    }

    /// <summary>Fades what else a scene shows in front, together with the front of the stage.</summary>
    protected virtual void ShowFront(float alpha) { }

    /// <summary>The number of a stage in the table of fights, which is its name; 0 for another name.</summary>
    protected static int StageNumber(string name) => int.TryParse(name, CultureInfo.InvariantCulture, out var number) ? number : 0;

    protected void ListenToFades()
    {
        Listen(ShowEvents.SceneFade, OnSceneFade);
        Listen(ShowEvents.ActorFade, OnActorFade);
    }
}
