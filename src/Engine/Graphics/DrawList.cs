/*
 * Turns what renderers submit for one view into draw calls. Begin stores the view and resets the
 * counters, the Add overloads drop what the view doesn't see and record an item with a sort entry
 * for each pass, and Finish sorts, writes the vertices and draws. The quads counted while adding
 * decide how much of the stream Finish opens, so adding must end before it.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>
/// What one camera sees, collected, put in order by one key, and drawn with as few calls as the order allows.
/// Renderers hand their things over in <see cref="Renderer.Draw"/>.
/// </summary>
public sealed class DrawList
{
    /// <summary>A thing to draw: a sprite, a batch of quads or a mesh.</summary>
    private struct Item
    {
        public Renderer Renderer;
        public object Thing;
        public Material Material;
        public int Pass;
    }

    private Item[] _items = new Item[256];
    private SortEntry[] _order = new SortEntry[256];
    private SortEntry[] _spare = new SortEntry[256];
    /// <summary>
    /// Kept from one Finish to the next and reused; only the first _drawCount belong to the current
    /// one.
    /// </summary>
    private readonly List<MergedDraw> _draws = [];
    private int _drawCount;
    private int _count;
    /// <summary>
    /// Quads per vertex format, counted once for each pass, because Write stores a quad's vertices
    /// again for each pass.
    /// </summary>
    private int _plainQuads;
    private int _packedQuads;
    private View _view;

    /// <summary>Where the camera stands, for renderers whose look depends on it.</summary>
    public Vector3 CameraPosition => _view.Position;

    public Quaternion CameraRotation => _view.Rotation;

    /// <summary>Adds quads, unless the camera does not see them.</summary>
    public void Add(Renderer renderer, QuadBatch batch)
    {
        if (batch.QuadCount == 0)
            return;
        var bounds = batch.InWorld ? batch.Bounds : batch.Bounds.Transform(renderer.Transform.World);
        // Tests a sphere around the box, with half its diagonal as radius.
        if (!_view.Sees(bounds.Centre, bounds.Extents.Length()))
            return;
        var material = batch.Material.Alive() ?? renderer.UsedMaterial;
        Add(renderer, batch, material, batch.RenderQueue ?? material.RenderQueue, batch.QuadCount);
    }

    internal void Add(Renderer renderer, Mesh mesh)
    {
        var bounds = mesh.Bounds.Transform(renderer.Transform.World);
        if (!_view.Sees(bounds.Centre, bounds.Extents.Length()))
            return;
        var material = renderer.UsedMaterial;
        // Zero quads, because Write puts nothing into the stream for a mesh.
        Add(renderer, mesh, material, material.RenderQueue, 0);
    }

    internal void Add(SpriteRenderer renderer, Sprite sprite)
    {
        var bounds = renderer.Bounds;
        if (!_view.Sees(bounds.Centre, bounds.Extents.Length()))
            return;
        var material = renderer.UsedMaterial;
        Add(renderer, sprite, material, material.RenderQueue, 1);
    }

    internal void Begin(in View view)
    {
        _view = view;
        _count = _plainQuads = _packedQuads = 0;
    }

    internal unsafe void Finish()
    {
        Sort();
        _drawCount = 0;
        var stream = Gpu.Stream;
        var plainSize = _plainQuads * 4 * QuadStream.PlainSize;
        // Rounds up to whole groups of three plain vertices: one plain quad has four, so the
        // packed part starts where the seventh would.
        var packedStart = (plainSize + QuadStream.PlainSize * 3 - 1) / (QuadStream.PlainSize * 3) * (QuadStream.PlainSize * 3);
        var size = packedStart + _packedQuads * 4 * QuadStream.PackedSize;
        var offset = 0;
        // With meshes alone nothing is opened, and Write never uses the null pointer.
        var start = size == 0 ? null : stream.Open(size, out offset);
        Write(start, offset, packedStart);
        if (size != 0)
            stream.Close();
        for (var i = 0; i < _drawCount; i++)
            _draws[i].Draw(_view.ViewProjection, _view.Position, stream);
    }

    private void Add(Renderer renderer, object thing, Material material, int queue, int quads)
    {
        var shader = material.Shader;
        for (var pass = 0; pass < shader.Passes.Count; pass++)
        {
            if (!material.HasPass(pass))
                continue;
            if (_count == _items.Length)
                Grow();
            _items[_count] = new() { Renderer = renderer, Thing = thing, Material = material, Pass = pass };
            var far = _view.Distance(renderer.Transform.Position);
            // The entry carries the item's index, so sorting moves only entries and items stay
            // where they were added.
            _order[_count] = shader.Passes[pass].Solid
                ? SortEntry.Solid(queue, far, _count)
                : SortEntry.Blended(renderer.SortingRank, renderer.SortingOrder, queue, renderer.ComesFirst, far, _count);
            _count++;
            // Must agree with MergedDraw.Packed, by which Write picks the region; otherwise one
            // region would outgrow its reserved space.
            if (shader.Packed && shader.Values.Count > 0)
                _packedQuads += quads;
            else
                _plainQuads += quads;
        }
    }

    private void Grow()
    {
        Array.Resize(ref _items, _count * 2);
        Array.Resize(ref _order, _count * 2);
        Array.Resize(ref _spare, _count * 2);
    }

    /// <summary>
    /// By reference, so that the sort may exchange the two arrays; Write reads the result from
    /// _order.
    /// </summary>
    private void Sort() => SortEntry.Sort(ref _order, ref _spare, _count);

    private unsafe void Write(byte* start, int offset, int packedStart)
    {
        // Both positions are in bytes from start, while a draw's own start also includes offset.
        var plain = 0;
        var packed = packedStart;
        MergedDraw? draw = null;
        for (var i = 0; i < _count; i++)
        {
            ref var item = ref _items[_order[i].Item];
            if (item.Thing is Mesh mesh)
            {
                NextDraw().Begin(item.Renderer, item.Material, item.Pass, mesh, 0);
                // Later quads must not join a draw from before the mesh, or they would be drawn
                // too early.
                draw = null;
                continue;
            }
            var batch = item.Thing as QuadBatch;
            // The unchecked cast holds because Add stores only meshes, batches and sprites, and
            // sprites only with a SpriteRenderer.
            var texture = batch is null ? Unsafe.As<Sprite>(item.Thing).Texture : batch.Texture ?? item.Material.MainTexture ?? Texture.White;
            uint slots = 0;
            if (draw is null || !draw.Accepts(item.Material, item.Pass) || !draw.TryPlace(texture, item.Material, batch?.Clip, _view.Position, out slots))
            {
                draw = NextDraw();
                draw.Begin(item.Renderer, item.Material, item.Pass, null, 0);
                // Packed is read after Begin, which gives the draw its material.
                draw.MoveTo(offset + (draw.Packed ? packed : plain));
                draw.TryPlace(texture, item.Material, batch?.Clip, _view.Position, out slots);
            }
            // A reference, so that the addition at the end advances the chosen region's position:
            // two quads move it by eight strides.
            ref var at = ref draw.Packed ? ref packed : ref plain;
            var stride = draw.Packed ? QuadStream.PackedSize : QuadStream.PlainSize;
            var quads = batch?.QuadCount ?? 1;
            if (batch is null)
                QuadWriter.Write(start + at, stride, Unsafe.As<SpriteRenderer>(item.Renderer), Unsafe.As<Sprite>(item.Thing), item.Material, _view.Position, slots);
            else
                QuadWriter.Write(start + at, stride, item.Renderer, batch, item.Material, _view.Position, slots);
            draw.Quads += quads;
            at += quads * 4 * stride;
        }
    }

    private MergedDraw NextDraw()
    {
        if (_drawCount == _draws.Count)
            _draws.Add(new());
        return _draws[_drawCount++];
    }
}
