using Zvk.Engine.Frame;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Graphics.Drawing;

/// <summary>All renderers that were ever enabled, the oldest first, each with its sprite as it stands in the world.</summary>
internal static class Renderers
{
    /// <summary>So many cameras draw at the most before the gaps of destroyed ones are closed.</summary>
    private const int LongestWait = 300;

    private readonly record struct Changed(Renderer Renderer);

    // As a struct each: a list of objects looks at the class of whatever comes in.
    private static readonly List<Changed> _changed = [];
    private static Renderer[] _renderers = new Renderer[64];
    private static RendererSpot[] _spots = new RendererSpot[64];
    private static PlacedSprite[] _sprites = new PlacedSprite[64];
    private static int _materialChanges;
    private static int _count;
    private static int _left;
    private static int _waited;

    // What was destroyed still holds everything it knew: a whole interface, its pictures, the managers behind it.
    static Renderers() => Scenes.Loaded += DropDestroyed;

    /// <summary>One for each renderer, up to date after <see cref="Refresh"/>.</summary>
    public static ReadOnlySpan<RendererSpot> Spots => _spots.AsSpan(0, _count);

    public static ReadOnlySpan<PlacedSprite> Sprites => _sprites;

    public static SpriteRenderer SpriteAt(int place) => (SpriteRenderer)_renderers[place];

    public static void Enter(Renderer renderer)
    {
        if (renderer.Place >= 0)
            return;
        if (_count == _renderers.Length)
        {
            Array.Resize(ref _renderers, _count * 2);
            Array.Resize(ref _spots, _count * 2);
            Array.Resize(ref _sprites, _count * 2);
        }
        renderer.Place = _count;
        _renderers[_count++] = renderer;
    }

    public static void Leave(Renderer renderer)
    {
        _spots[renderer.Place].Layer = 0;
        _left++;
    }

    /// <summary>What was prepared for drawing this renderer is out of date.</summary>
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
            changed.Renderer.Prepare(ref _spots[changed.Renderer.Place], ref _sprites[changed.Renderer.Place]);
        _changed.Clear();
        // Closing the gaps costs something, but the gone hold on to their textures.
        if (_left > 64 + _count / 4 || _left > 0 && ++_waited > LongestWait)
            DropDestroyed();
    }

    public static void Draw(int place, DrawList list)
    {
        var renderer = _renderers[place];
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
                _renderers[i].Place = -1;
                continue;
            }
            (_renderers[kept], _spots[kept], _sprites[kept]) = (_renderers[i], _spots[i], _sprites[i]);
            _renderers[kept].Place = kept;
            kept++;
        }
        Array.Clear(_renderers, kept, _count - kept);
        Array.Clear(_spots, kept, _count - kept);
        Array.Clear(_sprites, kept, _count - kept);
        _count = kept;
        _left = _waited = 0;
    }
}
