using Zvk.Client.Core.Filters;
using Zvk.Client.Scene;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Widgets;
using Zvk.Widgets.Sprites;

namespace Zvk.Client.Ui.Windows;

/// <summary>
/// Shows a blurred picture of what lies behind a window on the texture widget of its own object. The picture is taken when the
/// window opens. The render camera needs a <see cref="GaussianBlur"/> below it.
/// </summary>
public sealed class UIBlur : Component
{
    /// <summary>Slightly more than the screen's height, so that no edge shows while the opening animation scales the window.</summary>
    private const int Height = 1090;

    /// <summary>Multiplies the picture's colours, which darkens it.</summary>
    public Color Color = new(138 / 255f, 153 / 255f, 171 / 255f);

    /// <summary>Whether the window itself is part of the picture.</summary>
    public bool RenderCurrent;

    private TextureWidget? _texture;
    private RenderTexture? _saved;

    [Momentary]
    public Panel? Panel => Owner.GetAbove<Panel>();

    private RenderTexture? Shown => _texture?.mainTexture as RenderTexture;

    /// <summary>Takes a new picture, which the caller has to release; null if the blur filter is missing.</summary>
    public RenderTexture? UpdateTexture()
    {
        var hidden = RenderCurrent ? [] : HideWindows();
        try
        {
            if (!RenderCurrent)
                GameGlobal.Instance?.ForceRender();
            return GameGlobal.Instance?.UpdateGlobalTexture(typeof(GaussianBlur), force: true) is { } blurred
                ? EffectBase.DownSample(blurred, 0, temporary: true, RenderTextureFormat.Default, copy: true)
                : null;
        }
        finally
        {
            foreach (var renderer in hidden)
                renderer.Enabled = true;
        }
    }

    /// <summary>Makes the widget as wide as the game's picture is now.</summary>
    public void ScreenSizeChanged() => _texture?.width = (int)MathF.Ceiling(UIBaseProcess.AdaptedAspect * Height);

    /// <summary>Saves a copy of the present picture, even beyond the closing of the window.</summary>
    public void SaveTexture()
    {
        if (Shown is not { } shown)
            return;
        RenderTexture.Release(_saved);
        _saved = EffectBase.DownSample(shown, 0, temporary: true, RenderTextureFormat.Default, copy: true);
    }

    /// <summary>Shows the saved picture in place of the present one. It can be used once.</summary>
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

    /// <summary>Disables the renderers that draw the window, or others that aren't behind it, and returns them.</summary>
    private List<Renderer> HideWindows()
    {
        if (Owner.GetAbove<UILuaWindow>() is not { } own)
            return [];
        var windows = UIWindowManager.Instance?.WindowsNotBehind(own) ?? [];
        var shown = windows.Append(own).SelectMany(static window => window.Owner.GetAllBelow<Renderer>()).Where(static renderer => renderer.IsActive).ToList();
        shown.ForEach(static renderer => renderer.Enabled = false);
        return shown;
    }
}
