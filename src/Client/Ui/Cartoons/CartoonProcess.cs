/*
 * Plays a cartoon's clip templates in list order, with one current clip at a time. Play fades the
 * screen if asked and then calls NextClip, which ends the current clip and begins the next usable
 * template. Each clip receives NextClip as its end callback, so the chain keeps itself going while
 * OnFrame passes game time to the current clip. After the last entry, CartoonManager stops the
 * cartoon and destroys its object.
 */
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Objects;
using Zvk.Client.Core.Sound;
using Zvk.Client.Core.Time;
using Zvk.Client.Ui.Hud;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Client.Ui.Cartoons;

/// <summary>A cartoon: plays its clips one after the other.</summary>
public sealed class CartoonProcess : DelegatedBehaviour
{
    public List<Template?> m_ClipList = [];

    private CartoonClip? _clip;
    /// <summary>
    /// False until Play accepts a list with entries. A ManualUpdate before that ends the cartoon,
    /// which is how an empty list finishes.
    /// </summary>
    private bool _hasStarted;
    private bool _isStopped;

    /// <summary>How many clips have begun.</summary>
    private int _begun;

    public void Play(bool fade = true)
    {
        if (m_ClipList.Count == 0)
        {
            GameDebug.LogWarning(CartoonManager.Tag, "run here?");
            return;
        }
        (_isStopped, _begun, _clip, _hasStarted) = (false, 0, null, true);
        SoundManager.Instance?.StopCurrentMusic();
        DanmukuManager.Instance?.StopDanmuRoutine();
        if (!fade || UIBaseProcess.Instance is not { } root)
        {
            NextClip();
            return;
        }
        root.FadeIn(() =>
        {
            // The first clip begins under a cover of its own.
            root.SetFadeVisible(false);
            NextClip();
        });
    }

    public void Stop()
    {
        // Also holds back a fade callback that is still pending, because NextClip returns at once
        // when this is set.
        _isStopped = true;
        DanmukuManager.Instance?.StopDanmuRoutine();
    }

    /// <summary>Starts the next clip, or ends the cartoon after the last one.</summary>
    public void NextClip()
    {
        if (_isStopped)
            return;
        _clip.Alive()?.ClipEnd();
        _clip = null;
        while (_begun < m_ClipList.Count)
        {
            // The counter moves on before the check, so a missing template is passed over but
            // still counted.
            var template = m_ClipList[_begun++];
            if (template.IsAlive())
            {
                Begin(template);
                return;
            }
            GameDebug.LogWarning(CartoonManager.Tag, "run here?");
        }
        CartoonManager.Instance?.StopCartoon();
    }

    public void ManualUpdate(float delta)
    {
        if (_isStopped)
            return;
        if (_hasStarted)
            _clip.Alive()?.ClipUpdate(delta);
        else
            CartoonManager.Instance?.StopCartoon();
    }

    /// <summary>Pauses the clip or resumes it. Returns true if it is paused now.</summary>
    public bool ChangeClipPauseState() => _clip.Alive()?.SetPlayOrPause() ?? true;

    public bool IsBlockClip() => _clip.Alive()?.IsBlock() ?? false;

    protected override void OnFrame() => ManualUpdate(GameTime.deltaTime);

    private void Begin(Template template)
    {
        var place = template.Instantiate();
        place.Name = template.Name;
        GameUtility.InitLocalPosition(place.Transform, Transform);
        if (place.Get<CartoonClip>() is not { } clip)
        {
            GameDebug.LogWarning(CartoonManager.Tag, $"{place.Name} is no clip");
            place.DestroyNow();
            NextClip();
            return;
        }
        _clip = clip;
        // Here _begun is the one-based list position: of three entries, 1 forces the opening cover
        // and 3 the closing one. Otherwise the clip's own settings stand.
        clip.m_FadeOut |= _begun == 1;
        clip.m_FadeIn |= _begun == m_ClipList.Count;
        clip.ClipStart(NextClip);
    }
}
