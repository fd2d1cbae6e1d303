using System.Numerics;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Graphics;

public enum ClearKind
{
    /// <summary>The background colour, and depth.</summary>
    Color,

    /// <summary>Draws over what is there.</summary>
    Depth,

    Nothing,

    /// <summary>The sky of the surroundings, the background colour where there is none, and depth.</summary>
    Sky,
}

public enum DepthTextureMode
{
    None = 0,

    /// <summary>Filters on the camera find how far away things are in the global texture "_DepthTex".</summary>
    Depth = 1,
}

public enum TransparencySort
{
    /// <summary>Along the axis for orthographic cameras, by distance for the others.</summary>
    Default,
    Distance,
    AlongAxis,
}

/// <summary>
/// Draws the scene as seen from its object, along its z axis, into a texture or the window. Each frame the lowest depth
/// comes first. Points on the screen are pixels of what it draws into, from the lower left corner, with z the distance.
/// </summary>
public sealed class Camera : Component
{
    /// <summary>How bright a colour may be where there is room above 1.</summary>
    private const float BrightestLight = 64;

    private static readonly List<Camera> _all = [];
    private static readonly List<Camera> _drawing = [];
    private static readonly DrawList _list = new();

    private readonly List<ImageFilter> _filters = [];
    private float? _aspect;

    /// <summary>The order among cameras.</summary>
    public float Depth { get; set; }

    /// <summary>Null draws into the window.</summary>
    public RenderTexture? TargetTexture { get; set; }

    /// <summary>The object layers it sees.</summary>
    public LayerMask CullingMask { get; set; } = -1;

    public ClearKind Clear { get; set; }
    public Color Background { get; set; } = Color.Black;
    public bool Orthographic { get; set; }

    /// <summary>Half the height of an orthographic picture, in units.</summary>
    public float OrthographicSize { get; set; } = 5;

    /// <summary>From the lower to the upper edge, in degrees.</summary>
    public float FieldOfView { get; set; } = 60;

    /// <summary>Orthographic cameras may begin behind themselves.</summary>
    public float Near { get; set; } = 0.3f;

    public float Far { get; set; } = 1000;
    public TransparencySort TransparencySort { get; set; }

    /// <summary>Whether the filters on it see colours above 1.</summary>
    public bool Hdr { get; set; }

    public DepthTextureMode DepthTextureMode { get; set; }

    /// <summary>Width over height: that of the picture unless it is set.</summary>
    public float Aspect
    {
        get => _aspect ?? (float)PixelWidth / PixelHeight;
        set => _aspect = value;
    }

    public int PixelWidth => TargetTexture.Alive()?.Width ?? Screen.Width;
    public int PixelHeight => TargetTexture.Alive()?.Height ?? Screen.Height;

    /// <summary>The one through which the player sees the scene, for whoever asks what lies under the pointer.</summary>
    public bool IsMain { get; set; }

    /// <summary>The active camera with that mark, else the one that draws first.</summary>
    public static Camera? Main => _all.Find(static camera => camera.IsMain) ?? _all.MinBy(static camera => camera.Depth);

    /// <summary>The active ones, the earliest enabled first.</summary>
    public static IReadOnlyList<Camera> All => _all;

    /// <summary>Draws now, whether it is enabled or not.</summary>
    public void Render()
    {
        if (_list.IsFilling)
            throw new InvalidOperationException("A renderer can't have a camera draw while it is drawn itself");
        var target = TargetTexture.Alive();
        FindFilters();
        if (_filters.Count == 0)
            Draw(target, clearsDepth: Clear != ClearKind.Nothing, brightest: 1);
        else
            DrawFiltered(target);
    }

    public Vector3 WorldToScreen(Vector3 point)
    {
        var seen = WorldToViewport(point);
        return new(seen.X * PixelWidth, seen.Y * PixelHeight, seen.Z);
    }

    /// <summary>From (0, 0) in the lower left corner to (1, 1), with z the distance.</summary>
    public Vector3 WorldToViewport(Vector3 point)
    {
        var away = Vector3.Transform(point - Transform.Position, Quaternion.Conjugate(Transform.Rotation));
        var half = HalfSize(away.Z);
        return new(Share(away.X, half.X), Share(away.Y, half.Y), away.Z);

        // A picture of no size shows everything in its middle.
        static float Share(float way, float half) => half == 0 ? 0.5f : 0.5f + way / half / 2;
    }

    public Vector3 ScreenToWorld(Vector3 point) => ViewportToWorld(new(point.X / PixelWidth, point.Y / PixelHeight, point.Z));

    public Vector3 ViewportToWorld(Vector3 point)
    {
        var half = HalfSize(point.Z);
        var away = new Vector3((point.X - 0.5f) * 2 * half.X, (point.Y - 0.5f) * 2 * half.Y, point.Z);
        return Transform.Position + Vector3.Transform(away, Transform.Rotation);
    }

    /// <summary>From the near plane through that pixel.</summary>
    public Ray ScreenToRay(Vector2 point)
    {
        var from = ScreenToWorld(new(point, Near));
        var to = ScreenToWorld(new(point, Near + 1));
        return new(from, Vector3.Normalize(to - from));
    }

    private bool ClearsColor => Clear is ClearKind.Color or ClearKind.Sky;

    protected override void OnEnabled() => _all.Add(this);

    protected override void OnDisabled() => _all.Remove(this);

    /// <summary>One picture of each active camera.</summary>
    internal static void RenderAll()
    {
        _drawing.Clear();
        foreach (var camera in _all)
        {
            // Equal depths keep their order.
            var place = _drawing.Count;
            while (place > 0 && _drawing[place - 1].Depth > camera.Depth)
                place--;
            _drawing.Insert(place, camera);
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

    /// <summary>Half of what fits into the picture at a distance, in units.</summary>
    private Vector2 HalfSize(float distance)
    {
        var height = Orthographic ? OrthographicSize : distance * MathF.Tan(FieldOfView * MathF.PI / 360);
        return new(height * Aspect, height);
    }

    /// <summary>As far away as can be: it follows turns of the camera and its angle, not its way.</summary>
    private void DrawSky(Material sky, RenderTexture? target)
    {
        var high = MathF.Tan(FieldOfView * MathF.PI / 360);
        var directions = Matrix4x4.CreateScale(high * Aspect, high, 1) * Matrix4x4.CreateFromQuaternion(Transform.Rotation);
        FullPicture.Draw(sky.MainTexture, target, sky, pass: -1, directions);
    }

    private View View()
    {
        var alongAxis = TransparencySort == TransparencySort.Default ? Orthographic : TransparencySort == TransparencySort.AlongAxis;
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
        Surroundings.Tell();
        Shader.SetGlobal("_Brightest", brightest);
        _list.Draw(View(), CullingMask);
    }

    /// <summary>Into the filters' own source, which has room for more than the target.</summary>
    private void DrawFiltered(RenderTexture? target)
    {
        var format = Hdr ? RenderTextureFormat.Halves : RenderTextureFormat.Bytes;
        var source = RenderTexture.Acquire(PixelWidth, PixelHeight, 24, format, DepthTextureMode == DepthTextureMode.Depth);
        try
        {
            if (!ClearsColor)
                Gpu.CopyFrame(target, source);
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
