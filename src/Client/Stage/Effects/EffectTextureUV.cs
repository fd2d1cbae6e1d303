using Zvk.Client.Core.Time;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Effects;

/// <summary>Lets the texture of the renderer on its object run past. It has to repeat, as those below "Scene/Pictures" do.</summary>
public sealed class EffectTextureUV : Component
{
    /// <summary>Widths and heights of the texture a second.</summary>
    public float scrollSpeedX;
    public float scrollSpeedY;

    private float _x;
    private float _y;
    private Material? _material;

    protected override void OnStart() => _material = Get<Renderer>()?.Material;

    protected override void OnFrame()
    {
        if (_material is null)
            return;
        _x = Scroll(_x, scrollSpeedX);
        _y = Scroll(_y, scrollSpeedY);
        _material.MainTextureOffset = new(_x, _y);
    }

    /// <summary>Snaps to the other end instead of going round.</summary>
    private static float Scroll(float from, float speed) => (from + GameTime.deltaTime * speed) switch
    {
        > 1 => 0,
        < 0 => 1,
        var now => now,
    };
}
