using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Objects;
using Zvk.Client.Core.Sound;
using Zvk.Client.Tables;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;

namespace Zvk.Client.Ui.Cartoons;

/// <summary>Plays cartoons, one at a time.</summary>
public sealed class CartoonManager : SingletonBehaviour<CartoonManager>
{
    internal const string Tag = "Cartoon";

    private CartoonProcess? _cartoon;
    private Action? _end;
    private bool _changesLevel;

    /// <param name="end">Called after the last clip, or when a script ends the cartoon.</param>
    /// <param name="changeLevel">Whether <paramref name="end"/> changes the scene, which also uncovers the screen.</param>
    /// <returns>False if there is no such cartoon, or if another one is playing.</returns>
    public bool PlayCartoon(int id, Action? end = null, bool fadeStart = true, bool changeLevel = false)
    {
        if (IsCartoonPlay())
            return false;
        if (XlsxDataManager.Data?.CartoonConfig.Get(id) is not { } config)
        {
            GameDebug.LogWarning(Tag, $"no cartoon id {id}");
            return false;
        }
        if (Create(config.Res) is not { } cartoon)
            return false;
        (_cartoon, _end, _changesLevel) = (cartoon, end, changeLevel);
        cartoon.Play(fadeStart);
        return true;
    }

    /// <param name="action">Whether to run the callback that was given to <see cref="PlayCartoon"/>.</param>
    public void StopCartoon(bool action = true)
    {
        if (_cartoon.Alive() is not { } cartoon)
            return;
        cartoon.Stop();
        cartoon.Owner.DestroyNow();
        _cartoon = null;
        // The callback may start the next cartoon, which sets these fields.
        var (end, changeLevel) = (_end, _changesLevel);
        _end = null;
        if (action)
            end?.Invoke();
        if (!changeLevel)
            UIBaseProcess.Instance?.FadeOut(null);
        SoundManager.Instance?.StopAllSound();
    }

    public bool IsCartoonPlay() => _cartoon.IsAlive();

    /// <summary>Pauses the cartoon or resumes it. Returns true if it is paused now.</summary>
    public bool SetCartoonPauseState() => _cartoon.Alive()?.ChangeClipPauseState() ?? true;

    /// <summary>Whether the clip waits for a tap before each line.</summary>
    public bool IsBlockCartoon() => _cartoon.Alive()?.IsBlockClip() ?? false;

    /// <summary>Makes a cartoon the current one. For previews, which create it themselves.</summary>
    public void DevelopSet(CartoonProcess process) => (_cartoon, _changesLevel) = (process, false);

    private static CartoonProcess? Create(string name)
    {
        if (ResourceManager.Instance?.GetCartoonObject($"Movie/{name}") is not { } place)
            return null;
        GameUtility.InitLocalPosition(place.Transform, UIBaseProcess.Instance?.Transform);
        return place.Get<CartoonProcess>();
    }
}
