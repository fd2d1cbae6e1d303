using Zvk.Engine.Frame;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Graphics.Drawing;

/// <summary>All renderers that were ever enabled, the oldest first, with what is prepared for drawing them.</summary>
internal static class Renderers
{
    /// <summary>After this many camera draws at the latest, destroyed renderers are removed.</summary>
    private const int LongestDelay = 300;

    private readonly record struct Changed(Renderer Renderer);

    // Wrapped in a struct, since storing an object in a list costs a check of its class.
    private static readonly List<Changed> _changed = [];
    private static Renderer[] _renderers = new Renderer[64];
    private static RendererSpot[] _spots = new RendererSpot[64];
    private static PlacedSprite[] _sprites = new PlacedSprite[64];
    private static int _materialChanges;
    private static int _count;
    private static int _disabledCount;
    private static int _delay;

    // Destroyed renderers still refer to a whole interface, its pictures and managers, and would keep all of it in memory.
    static Renderers() => Scenes.Loaded += DropDestroyed;

    /// <summary>One for each renderer, up to date after <see cref="Refresh"/>.</summary>
    public static ReadOnlySpan<RendererSpot> Spots => _spots.AsSpan(0, _count);

    public static ReadOnlySpan<PlacedSprite> Sprites => _sprites;

    public static SpriteRenderer SpriteAt(int index) => (SpriteRenderer)_renderers[index];

    public static void Enter(Renderer renderer)
    {
        if (renderer.Index >= 0)
            return;
        if (_count == _renderers.Length)
        {
            Array.Resize(ref _renderers, _count * 2);
            Array.Resize(ref _spots, _count * 2);
            Array.Resize(ref _sprites, _count * 2);
        }
        renderer.Index = _count;
        _renderers[_count++] = renderer;
    }

    public static void Leave(Renderer renderer)
    {
        _spots[renderer.Index].Layer = 0;
        _disabledCount++;
    }

    /// <summary>Lets the next <see cref="Refresh"/> prepare a renderer again.</summary>
    public static void Change(Renderer renderer) => _changed.Add(new(renderer));

    public static void ChangeAll()
    {
        for (var i = 0; i < _count; i++)
            _renderers[i].MarkChanged();
    }

    /// <summary>Prepares what changed since the last camera drew.</summary>
    public static void Refresh()
    {
        if (_materialChanges != Material.Changes)
        {
            _materialChanges = Material.Changes;
            for (var i = 0; i < _count; i++)
            {
                ref var sprite = ref _sprites[i];
                if (sprite.Material is not null && sprite.Material.Version != sprite.MaterialVersion)
                    _renderers[i].MarkChanged();
            }
        }
        foreach (var changed in _changed)
            changed.Renderer.Prepare(ref _spots[changed.Renderer.Index], ref _sprites[changed.Renderer.Index]);
        _changed.Clear();
        // Removing destroyed renderers takes time, but they keep their textures in memory.
        if (_disabledCount > 64 + _count / 4 || _disabledCount > 0 && ++_delay > LongestDelay)
            DropDestroyed();
    }

    public static void Draw(int index, DrawList list)
    {
        var renderer = _renderers[index];
        try
        {
            renderer.Draw(list);
        }
        catch (Exception error)
        {
            Log.Exception(error, renderer);
        }
    }

    private static void DropDestroyed()
    {
        _changed.RemoveAll(static changed => changed.Renderer.IsDestroyed);
        var kept = 0;
        for (var i = 0; i < _count; i++)
        {
            if (_renderers[i].IsDestroyed)
            {
                _renderers[i].Index = -1;
                continue;
            }
            (_renderers[kept], _spots[kept], _sprites[kept]) = (_renderers[i], _spots[i], _sprites[i]);
            _renderers[kept].Index = kept;
            kept++;
        }
        Array.Clear(_renderers, kept, _count - kept);
        Array.Clear(_spots, kept, _count - kept);
        Array.Clear(_sprites, kept, _count - kept);
        _count = kept;
        _disabledCount = _delay = 0;
    }
}
