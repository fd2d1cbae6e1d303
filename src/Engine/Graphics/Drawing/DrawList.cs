using System.Numerics;
using System.Runtime.CompilerServices;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics.Drawing;

/// <summary>
/// Collects what one camera sees, sorts it, and draws it with as few calls as the order allows.
/// Renderers add their content in <see cref="Renderer.Draw"/>.
/// </summary>
public sealed class DrawList
{
    // How a sprite is drawn:
    // 1. A SpriteRenderer that moves or changes only adds itself to a list in Renderers.
    // 2. Before a camera draws, Renderers.Refresh prepares it: a RendererSpot for culling and sorting, and a PlacedSprite with its vertices.
    // 3. Collect loops over the spots and makes a SortEntry for each one that the camera sees. SortEntry.Sort sorts them.
    // 4. Write copies the four QuadVertex of each sprite into the QuadStream, and adds the sprite to the last MergedDraw,
    // 5. or to a new one if shader or state differ or a ninth texture is needed. QuadSlots tells a vertex which texture to use.
    // 6. MergedDraw.Draw binds program and textures, and QuadStream.Draw makes the draw call.

    /// <summary>
    /// Something to draw: a batch of quads, a mesh, or a sprite with several passes. For all other sprites the sort entry contains the index of
    /// their renderer instead.
    /// </summary>
    private struct Item
    {
        public Renderer Renderer;
        public object Content;
        public Material Material;
        public int Pass;
    }

    private Item[] _items = new Item[256];
    private SortEntry[] _order = new SortEntry[256];
    private SortEntry[] _spare = new SortEntry[256];
    private readonly List<MergedDraw> _draws = [];
    private int _drawCount;
    private int _count;
    private int _itemCount;
    private long _plainQuads;
    private long _packedQuads;
    private View _view;

    /// <summary>Whether renderers are adding their content: no other camera may draw then.</summary>
    internal bool IsCollecting { get; private set; }

    /// <summary>The direction in which the camera looks at a point.</summary>
    public Vector3 Towards(Vector3 point) => _view.Towards(point);

    /// <summary>Adds quads, unless the camera does not see them.</summary>
    public void Add(Renderer renderer, QuadBatch batch)
    {
        if (batch.QuadCount == 0)
            return;
        if (!_view.Sees(batch.InWorld ? batch.Bounds : batch.Bounds.Transform(renderer.Transform.World)))
            return;
        var material = batch.Material.Alive() ?? renderer.UsedMaterial;
        Add(renderer, batch, material, batch.RenderQueue ?? material.RenderQueue, batch.QuadCount, renderer.Transform.Position);
    }

    internal void Add(Renderer renderer, Mesh mesh)
    {
        if (Sees(mesh.Bounds.Transform(renderer.Transform.World)))
            AddSeen(renderer, mesh, renderer.Transform.Position);
    }

    /// <summary>Whether the camera may see something of a box in the world.</summary>
    internal bool Sees(in Bounds bounds) => _view.Sees(bounds);

    /// <param name="middle">The point whose distance from the camera decides about the order.</param>
    internal void AddSeen(Renderer renderer, Mesh mesh, Vector3 middle)
    {
        var material = renderer.UsedMaterial;
        Add(renderer, mesh, material, material.RenderQueue, 0, middle);
    }

    /// <summary>Adds a sprite with several passes.</summary>
    internal void Add(SpriteRenderer renderer, Sprite sprite)
    {
        if (_view.Sees(Renderers.Spots[renderer.Index].MiddleAndRadius, out _))
            Add(renderer, sprite, renderer.UsedMaterial, renderer.UsedMaterial.RenderQueue, 1, renderer.Transform.Position);
    }

    internal unsafe void Draw(in View view, int mask)
    {
        _view = view;
        _plainQuads = _packedQuads = _count = _itemCount = _drawCount = 0;
        Renderers.Refresh();
        IsCollecting = true;
        Collect(mask);
        IsCollecting = false;
        SortEntry.Sort(ref _order, ref _spare, _count);

        var stream = Gpu.Stream;
        var plainSize = _plainQuads * 4 * QuadStream.PlainSize;
        // Packed vertices must begin at a multiple of both vertex sizes.
        var packedStart = (plainSize + QuadStream.Alignment - 1) / QuadStream.Alignment * QuadStream.Alignment;
        var size = packedStart + _packedQuads * 4 * QuadStream.PackedSize;
        var offset = 0;
        var start = size == 0 ? null : stream.Open(size, out offset);
        Write(start, offset, (int)packedStart);
        if (size != 0)
            stream.Close();
        for (var i = 0; i < _drawCount; i++)
        {
            _draws[i].Draw(_view.ViewProjection, _view.Position, stream);
            _draws[i].Clear();
        }
        Array.Clear(_items, 0, _itemCount);
    }

    private void Collect(int mask)
    {
        var view = _view;
        var spots = Renderers.Spots;
        // Room for every sprite, so that the loop needn't check it.
        Reserve(spots.Length);
        var order = _order;
        var count = 0;
        var packed = 0;
        for (var i = 0; i < spots.Length; i++)
        {
            ref readonly var spot = ref spots[i];
            if ((spot.Layer & mask) == 0)
                continue;
            if (spot.Kind == SpotKind.Asked)
            {
                _count = count;
                Renderers.Draw(i, this);
                Reserve(_count + spots.Length - i);
                (order, count) = (_order, _count);
            }
            else if (view.Sees(spot.MiddleAndRadius, out var distance))
            {
                order[count++] = SortEntry.Blended(spot.Key, distance, ~i);
                packed += (int)spot.Kind - (int)SpotKind.Plain;
            }
        }
        _count = count;
        _packedQuads += packed;
        _plainQuads += count - _itemCount - packed;
    }

    private void Add(Renderer renderer, object content, Material material, int queue, int quads, Vector3 middle)
    {
        var shader = material.Shader;
        for (var pass = 0; pass < shader.Passes.Count; pass++)
        {
            if (!material.HasPass(pass))
                continue;
            Reserve(_count + 1);
            if (_itemCount == _items.Length)
                Array.Resize(ref _items, _itemCount * 2);
            _items[_itemCount] = new() { Renderer = renderer, Content = content, Material = material, Pass = pass };
            var distance = _view.Distance(middle);
            _order[_count] = shader.Passes[pass].Solid
                ? SortEntry.Solid(queue, distance, _itemCount)
                : SortEntry.Blended(SortEntry.BlendedKey(renderer, queue), distance, _itemCount);
            _count++;
            _itemCount++;
            if (shader.HasPackedValues)
                _packedQuads += quads;
            else
                _plainQuads += quads;
        }
    }

    private void Reserve(int entries)
    {
        if (entries <= _order.Length)
            return;
        var size = Math.Max(entries, _order.Length * 2);
        Array.Resize(ref _order, size);
        Array.Resize(ref _spare, size);
    }

    private unsafe void Write(byte* start, int offset, int packedStart)
    {
        var camera = _view.Position;
        var sprites = Renderers.Sprites;
        var plain = 0;
        var packed = packedStart;
        MergedDraw? draw = null;
        Material? material = null;
        foreach (ref readonly var entry in _order.AsSpan(0, _count))
        {
            var number = entry.Item;
            if (number < 0)
            {
                ref readonly var sprite = ref sprites[~number];
                // Most sprites fit into the same draw as the one before.
                if (sprite.Material != material || !draw!.Holds(sprite.Texture, out var slots))
                {
                    draw = Join(draw, sprite.Material, sprite.Pass, sprite.Texture, null, offset + plain, offset + packed, out slots);
                    material = draw.HasTextureOnly ? sprite.Material : null;
                    if (draw.Packed)
                    {
                        packed += PutSprite(~number, draw, start + packed, slots);
                        continue;
                    }
                }
                sprite.Write(start + plain, QuadStream.PlainSize, camera, slots);
                plain += QuadStream.PlainSize * 4;
                continue;
            }
            material = null;
            ref var item = ref _items[number];
            if (item.Content is Mesh mesh)
            {
                draw?.End(offset + plain, offset + packed);
                draw = null;
                NextDraw().Begin(item.Renderer, item.Material, item.Pass, mesh, 0);
            }
            else if (item.Content is QuadBatch batch)
            {
                var texture = batch.Texture ?? item.Material.MainTexture ?? Texture.White;
                draw = Join(draw, item.Material, item.Pass, texture, batch.Clip, offset + plain, offset + packed, out var slots);
                draw.HasModes |= batch.HasModes;
                ref var next = ref draw.Packed ? ref packed : ref plain;
                next += QuadWriter.Write(start + next, draw.Packed, item.Renderer, batch, item.Material, camera, slots);
            }
            else
            {
                draw = Join(draw, item.Material, item.Pass, Unsafe.As<Sprite>(item.Content).Texture, null, offset + plain, offset + packed, out var slots);
                ref var next = ref draw.Packed ? ref packed : ref plain;
                next += PutSprite(item.Renderer.Index, draw, start + next, slots);
            }
        }
        draw?.End(offset + plain, offset + packed);
    }

    private unsafe int PutSprite(int index, MergedDraw draw, byte* target, QuadSlots slots)
    {
        ref readonly var sprite = ref Renderers.Sprites[index];
        var size = draw.Packed ? QuadStream.PackedSize : QuadStream.PlainSize;
        sprite.Write(target, size, _view.Position, slots);
        if (draw.Packed)
            QuadWriter.PutValues(target, 4, sprite.Material);
        if (sprite.Material.Shader.HasStance)
            QuadWriter.PutStance(target, size, Renderers.SpriteAt(index));
        return size * 4;
    }

    /// <summary>Returns the draw to which this can be added: the last one if possible, else a new one.</summary>
    private MergedDraw Join(MergedDraw? draw, Material material, int pass, Texture texture, ClipArea? clip, int plain, int packed, out QuadSlots slots)
    {
        slots = default;
        if (draw is not null && draw.Accepts(material, pass) && draw.TryPlace(texture, material, clip, _view.Position, out slots))
            return draw;
        draw?.End(plain, packed);
        draw = NextDraw();
        draw.Begin(null, material, pass, null, material.Shader.HasPackedValues ? packed : plain);
        draw.TryPlace(texture, material, clip, _view.Position, out slots);
        return draw;
    }

    private MergedDraw NextDraw()
    {
        if (_drawCount == _draws.Count)
            _draws.Add(new());
        return _draws[_drawCount++];
    }
}
