using Zvk.Client.Core.Time;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Effects;

/// <summary>Scrolls the texture of the renderer on its object. The texture has to repeat, as those below "Scene/Pictures" do.</summary>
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

    /// <summary>Jumps to the other end of the range from 0 to 1 when it is left.</summary>
    private static float Scroll(float from, float speed) => (from + GameTime.deltaTime * speed) switch
    {
        > 1 => 0,
        < 0 => 1,
        var next => next,
    };
}
