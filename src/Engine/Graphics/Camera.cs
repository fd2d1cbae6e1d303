using System.Numerics;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Graphics;

public enum ClearKind
{
    /// <summary>Fills the picture with the background colour, and clears depth.</summary>
    Color,

    /// <summary>Clears only depth, and draws over the existing picture.</summary>
    Depth,

    Nothing,

    /// <summary>Draws the sky of the surroundings, or the background colour if there is none, and clears depth.</summary>
    Sky,
}

public enum DepthTextureMode
{
    None = 0,

    /// <summary>Gives the camera's filters the depth of each pixel, in the global texture "_DepthTex".</summary>
    Depth = 1,
}

public enum TransparencySort
{
    /// <summary>Along the axis for orthographic cameras, by distance for the others.</summary>
    Default,
    AlongAxis,
}

/// <summary>
/// Draws the scene as seen from its object, along its z axis, into a texture or the window. In each frame, cameras draw in the order of their
/// <see cref="Depth"/>. Points on the screen are in pixels of the target, from the lower left corner, with the distance as z.
/// </summary>
public sealed class Camera : Component
{
    /// <summary>The largest colour value with <see cref="Hdr"/>.</summary>
    private const float BrightestLight = 64;

    private static readonly List<Camera> _all = [];
    private static readonly List<Camera> _drawing = [];
    private static readonly DrawList _list = new();

    private readonly List<ImageFilter> _filters = [];

    /// <summary>Cameras with a lower value draw first.</summary>
    public float Depth { get; set; }

    /// <summary>Null draws into the window.</summary>
    public RenderTexture? TargetTexture { get; set; }

    /// <summary>The object layers that the camera draws.</summary>
    public LayerMask CullingMask { get; set; } = -1;

    public ClearKind Clear { get; set; }
    public Color Background { get; set; } = Color.Black;
    public bool Orthographic { get; set; }

    /// <summary>Half the height of an orthographic picture, in units.</summary>
    public float OrthographicSize { get; set; } = 5;

    /// <summary>The vertical field of view, in degrees.</summary>
    public float FieldOfView { get; set; } = 60;

    /// <summary>The distance of the near plane. It may be negative for orthographic cameras, which then also show what is behind them.</summary>
    public float Near { get; set; } = 0.3f;

    public float Far { get; set; } = 1000;
    public TransparencySort TransparencySort { get; set; }

    /// <summary>Whether the camera's filters get colour values above 1.</summary>
    public bool Hdr { get; set; }

    public DepthTextureMode DepthTextureMode { get; set; }

    /// <summary>Width divided by height.</summary>
    public float Aspect => (float)PixelWidth / PixelHeight;

    public int PixelWidth => TargetTexture.Alive()?.Width ?? Screen.Width;
    public int PixelHeight => TargetTexture.Alive()?.Height ?? Screen.Height;

    /// <summary>Marks the camera through which the player sees the scene. See <see cref="Main"/>.</summary>
    public bool IsMain { get; set; }

    /// <summary>The active camera that is marked as the main one, or else the one that draws first.</summary>
    public static Camera? Main => _all.Find(static camera => camera.IsMain) ?? _all.MinBy(static camera => camera.Depth);

    /// <summary>All active cameras, in the order in which they were enabled.</summary>
    public static IReadOnlyList<Camera> All => _all;

    /// <summary>Draws one picture now, whether the camera is enabled or not.</summary>
    public void Render()
    {
        if (_list.IsCollecting)
            throw new InvalidOperationException("A camera can't draw while another one asks the renderers what to draw");
        var target = TargetTexture.Alive();
        FindFilters();
        if (_filters.Count == 0)
            Draw(target, clearsDepth: Clear != ClearKind.Nothing, brightest: 1);
        else
            DrawFiltered(target);
    }

    public Vector3 WorldToScreen(Vector3 point)
    {
        var viewport = WorldToViewport(point);
        return new(viewport.X * PixelWidth, viewport.Y * PixelHeight, viewport.Z);
    }

    /// <summary>Converts a point to the viewport, from (0, 0) in the lower left corner to (1, 1), with the distance as z.</summary>
    public Vector3 WorldToViewport(Vector3 point)
    {
        var relative = Vector3.Transform(point - Transform.Position, Quaternion.Conjugate(Transform.Rotation));
        var half = HalfSize(relative.Z);
        return new(Share(relative.X, half.X), Share(relative.Y, half.Y), relative.Z);

        // In a picture without size everything is in the middle.
        static float Share(float offset, float half) => half == 0 ? 0.5f : 0.5f + offset / half / 2;
    }

    public Vector3 ScreenToWorld(Vector3 point) => ViewportToWorld(new(point.X / PixelWidth, point.Y / PixelHeight, point.Z));

    public Vector3 ViewportToWorld(Vector3 point)
    {
        var half = HalfSize(point.Z);
        var relative = new Vector3((point.X - 0.5f) * 2 * half.X, (point.Y - 0.5f) * 2 * half.Y, point.Z);
        return Transform.Position + Vector3.Transform(relative, Transform.Rotation);
    }

    /// <summary>The ray from the near plane through a pixel.</summary>
    public Ray ScreenToRay(Vector2 point)
    {
        var from = ScreenToWorld(new(point, Near));
        var to = ScreenToWorld(new(point, Near + 1));
        return new(from, Vector3.Normalize(to - from));
    }

    private bool ClearsColor => Clear is ClearKind.Color or ClearKind.Sky;

    protected override void OnEnabled() => _all.Add(this);

    protected override void OnDisabled() => _all.Remove(this);

    /// <summary>Draws all active cameras.</summary>
    internal static void RenderAll()
    {
        _drawing.Clear();
        foreach (var camera in _all)
        {
            // Inserted behind cameras of the same depth, which were enabled earlier.
            var index = _drawing.Count;
            while (index > 0 && _drawing[index - 1].Depth > camera.Depth)
                index--;
            _drawing.Insert(index, camera);
        }
        foreach (var camera in _drawing)
        {
            try
            {
                camera.Render();
            }
            catch (Exception error)
            {
                Log.Exception(error, camera);
            }
        }
    }

    /// <summary>Half the size of the area that the picture shows at a distance, in units.</summary>
    private Vector2 HalfSize(float distance)
    {
        var height = Orthographic ? OrthographicSize : distance * MathF.Tan(FieldOfView * MathF.PI / 360);
        return new(height * Aspect, height);
    }

    /// <summary>
    /// Draws the sky as if it were infinitely far away: it follows the camera's rotation and field of view, but not its position.
    /// </summary>
    private void DrawSky(Material sky, RenderTexture? target)
    {
        var high = MathF.Tan(FieldOfView * MathF.PI / 360);
        var directions = Matrix4x4.CreateScale(high * Aspect, high, 1) * Matrix4x4.CreateFromQuaternion(Transform.Rotation);
        FullPicture.Draw(sky.MainTexture, target, sky, pass: -1, directions);
    }

    private View View()
    {
        var alongAxis = Orthographic || TransparencySort == TransparencySort.AlongAxis;
        return new(Transform.Position, Transform.Rotation, Projection(), Near, Far, alongAxis);
    }

    private Matrix4x4 Projection()
    {
        var half = HalfSize(1);
        var depth = Far - Near;
        return Orthographic
            ? new(1 / half.X, 0, 0, 0, 0, 1 / half.Y, 0, 0, 0, 0, 2 / depth, 0, 0, 0, -(Far + Near) / depth, 1)
            : new(1 / half.X, 0, 0, 0, 0, 1 / half.Y, 0, 0, 0, 0, (Far + Near) / depth, 1, 0, 0, -2 * Far * Near / depth, 0);
    }

    private void Draw(RenderTexture? target, bool clearsDepth, float brightest)
    {
        Gpu.Target(target);
        if (clearsDepth)
            Gpu.Clear(ClearsColor, true, Background);
        if (Clear == ClearKind.Sky && Surroundings.Current?.Sky.Alive() is { } sky)
            DrawSky(sky, target);
        Surroundings.SetGlobals();
        Shader.SetGlobal("_Brightest", brightest);
        _list.Draw(View(), CullingMask);
    }

    /// <summary>
    /// Draws into a temporary texture, which with <see cref="Hdr"/> allows colours above 1, and runs the filters from there to the target.
    /// </summary>
    private void DrawFiltered(RenderTexture? target)
    {
        var format = Hdr ? RenderTextureFormat.Halves : RenderTextureFormat.Bytes;
        var source = RenderTexture.Acquire(PixelWidth, PixelHeight, 24, format, DepthTextureMode == DepthTextureMode.Depth);
        try
        {
            if (!ClearsColor)
                Gpu.CopyColors(target, source);
            Draw(source, clearsDepth: true, Hdr ? BrightestLight : 1);
        }
        catch
        {
            RenderTexture.Release(source);
            throw;
        }
        if (source.Depth is { } depth)
            Shader.SetGlobal("_DepthTex", depth);
        ImageFilter.Run(_filters, source, target);
    }

    private void FindFilters()
    {
        _filters.Clear();
        for (var i = 0; i < Owner.Components.Count; i++)
        {
            if (Owner.Components[i] is ImageFilter { IsActive: true } filter)
                _filters.Add(filter);
        }
    }
}
