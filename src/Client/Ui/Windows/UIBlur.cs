using Zvk.Client.Core.Start;
using Zvk.Client.Stage.Filters;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Widgets;
using Zvk.Widgets.Sprites;

namespace Zvk.Client.Ui.Windows;

/// <summary>
/// Shows what lies behind a window softly, as it was when the window opened, on the texture widget of its object. The render camera
/// needs a <see cref="GaussianBlur"/> below it.
/// </summary>
public sealed class UIBlur : Component
{
    /// <summary>A little more than the screen, so that no edge shows while a window grows.</summary>
    private const int Height = 1090;

    /// <summary>Multiplies the picture, which dims it.</summary>
    public Color Color = new(138 / 255f, 153 / 255f, 171 / 255f);

    /// <summary>The window itself is part of the picture.</summary>
    public bool RenderCurrent;

    private TextureWidget? _texture;
    private RenderTexture? _saved;

    [Momentary]
    public Panel? Panel => Owner.GetAbove<Panel>();

    private RenderTexture? Shown => _texture?.mainTexture as RenderTexture;

    /// <summary>A new picture, which belongs to the caller; null when nothing can make one.</summary>
    public RenderTexture? UpdateTexture()
    {
        var hidden = RenderCurrent ? [] : HideWindow();
        try
        {
            if (!RenderCurrent)
                GameGlobal.Instance?.ForceRender();
            return GameGlobal.Instance?.UpdateGlobalTexture(typeof(GaussianBlur), force: true) is { } soft
                ? EffectBase.DownSample(soft, 0, temporary: true, RenderTextureFormat.Default, copy: true)
                : null;
        }
        finally
        {
            foreach (var renderer in hidden)
                renderer.Enabled = true;
        }
    }

    /// <summary>Covers the game's picture in its present shape.</summary>
    public void ScreenSizeChanged() => _texture?.width = (int)MathF.Ceiling(UIBaseProcess.AdaptedAspect * Height);

    /// <summary>Keeps the picture, even while the window is closed.</summary>
    public void SaveTexture()
    {
        if (Shown is not { } shown)
            return;
        RenderTexture.Release(_saved);
        _saved = EffectBase.DownSample(shown, 0, temporary: true, RenderTextureFormat.Default, copy: true);
    }

    /// <summary>Shows what was saved in place of the present picture. It can be used once.</summary>
    public void UseSavedTexture()
    {
        if (_saved is null || Shown is null)
            return;
        Show(_saved);
        _saved = null;
    }

    protected override void OnCreated()
    {
        _texture = Get<TextureWidget>();
        if (_texture is null)
            return;
        _texture.color = Color;
        _texture.height = Height;
        ScreenSizeChanged();
    }

    protected override void OnEnabled() => Show(UpdateTexture());

    protected override void OnDisabled() => Show(null);

    protected override void OnDestroyed()
    {
        RenderTexture.Release(_saved);
        _saved = null;
    }

    private void Show(RenderTexture? picture)
    {
        if (_texture is null)
        {
            RenderTexture.Release(picture);
            return;
        }
        RenderTexture.Release(Shown);
        _texture.mainTexture = picture;
    }

    /// <summary>Switches off all that shows the window, and tells what that was.</summary>
    private List<Renderer> HideWindow()
    {
        var shown = Owner.GetAbove<UILuaWindow>()?.Owner.GetAllBelow<Renderer>().FindAll(static renderer => renderer.IsActive) ?? [];
        foreach (var renderer in shown)
            renderer.Enabled = false;
        return shown;
    }
}
