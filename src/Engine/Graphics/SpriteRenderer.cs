/*
 * Holds what one sprite looks like and passes it on in two ways: Draw adds it to a draw list,
 * while PrepareSprite fills in a spot and a placed sprite that belong to the caller. The setters
 * call MarkMoved only if the value differs, so setting the same value again costs just a
 * comparison.
 */
using System.Numerics;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>Draws a sprite at its object's position. It is visible from both sides.</summary>
public sealed class SpriteRenderer : Renderer
{
    public Sprite? Sprite
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            MarkMoved();
        }
    }

    public Color Color
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            MarkMoved();
        }
    } = Color.White;

    /// <summary>Mirrored left to right about the pivot.</summary>
    public bool FlipX
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            MarkMoved();
        }
    }

    public bool FlipY
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            MarkMoved();
        }
    }

    /// <summary>Scripts may refer to the renderer long after its end. That must not keep its texture in memory.</summary>
    protected override void OnDestroyed() => Sprite = null;

    protected internal override void Draw(DrawList list)
    {
        if (Sprite is { } sprite)
            list.Add(this, sprite);
    }

    private protected override void PrepareSprite(ref RendererSpot spot, ref PlacedSprite placed, bool all)
    {
        // Comes first because Place below reads placed.Material; without all, the material from an
        // earlier call is used again.
        if (all)
            PrepareMaterial(ref spot, ref placed);
        // A missing sprite or a zero in either factor gives the spot layer 0 and leaves its
        // MiddleAndRadius as it was.
        if (Sprite is { } sprite && Color.A * SeenOpacity > 0)
            spot.MiddleAndRadius = placed.Place(this, sprite, placed.Material);
        else
            spot.Layer = 0;
    }

    private void PrepareMaterial(ref RendererSpot spot, ref PlacedSprite placed)
    {
        var material = UsedMaterial;
        spot.Key = SortEntry.BlendedKey(this, material.RenderQueue);
        placed.Material = material;
        placed.MaterialVersion = material.Version;
        placed.Pass = material.OnlyPass;
        // The test for a negative pass must stay first, as it keeps that number from indexing
        // Passes.
        if (placed.Pass < 0 || material.Shader.Passes[placed.Pass].Solid)
            spot.Kind = SpotKind.Asked;
        else
            spot.Kind = material.Shader.HasPackedValues ? SpotKind.Packed : SpotKind.Plain;
    }

    internal (Vector2 Low, Vector2 High) Corners(Sprite sprite)
    {
        // Flipping negates without sorting: X from 0 to 2 becomes 0 to -2, so Low may exceed High.
        var flip = new Vector2(FlipX ? -1 : 1, FlipY ? -1 : 1);
        return (sprite.Low * flip, sprite.High * flip);
    }
}
