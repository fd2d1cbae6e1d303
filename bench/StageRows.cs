/*
 * Measures the loading of a stage, the bytes of a still frame and the search for a path. The first
 * row loads the scene of SceneText from the assets that Fill adds, against opening the same
 * bundles directly. The last one lets PathWay search the maze of LayOut, against BareSearch, which
 * holds the maze in arrays but asks the same PathWay for its rays. Setup stays outside the
 * measured delegates, so it doesn't count.
 */
using System.Numerics;
using System.Text;
using Zvk.Client.Combat;
using Zvk.Client.Content;
using Zvk.Client.Scene;
using Zvk.Client.Stage.Cameras;
using Zvk.Client.Stage.Paths;
using Zvk.Client.Stage.Places;
using Zvk.Client.Start;
using Zvk.Engine.Assets;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;
using Zvk.Engine.Templates;

namespace Zvk.Bench;

public static class StageRows
{
    private const int Pieces = 150;
    private const int Columns = 20;
    /// <summary>
    /// Has to be a multiple of Columns: 300 / 20 gives columns of 15 points, and a remainder would
    /// start a further column.
    /// </summary>
    private const int WayPoints = 300;

    public static readonly Row[] All =
    [
        new($"stages: loading {Pieces} pieces, against opening their bundles", 1, () => ContentRows.With(Fill, resources =>
        {
            // With a window, pictures are uploaded to the graphics card, as in the game.
            DrawingRows.Start();
            var scene = Encoding.UTF8.GetBytes(SceneText());
            // Gives picture0, piece0, picture1 and so on: a piece needs its picture opened before
            // it.
            string[] files = [.. Enumerable.Range(0, Pieces).SelectMany(static i => (string[])[$"picture{i}", $"piece{i}"]).Select(ContentRows.FileOf)];
            return Result.Compare(
                () =>
                {
                    LoaderScene.LoadXMLFromData(scene, static made => made!.DestroyNow());
                    // Both sides undo their loading within the timed part, so that the next round
                    // has to load again.
                    resources.ReleaseTemporaryAssetBundle(unloadAsset: true);
                },
                () =>
                {
                    // Each template asks for its picture, which was opened just before.
                    var (open, resolve) = (new Dictionary<string, (Bundle Bundle, Asset? Asset)>(), Bundle.Resolve);
                    // The resolver is static, so this holds for the whole process until it is put
                    // back below. A name not yet opened throws.
                    Bundle.Resolve = name => open[name].Asset;
                    foreach (var file in files)
                    {
                        var bundle = Bundle.Open(file)!;
                        open[bundle.Name] = (bundle, bundle.Take());
                    }
                    foreach (var (bundle, _) in open.Values)
                        bundle.Unload(withAssets: true);
                    Bundle.Resolve = resolve;
                });
        })),
        new("stages: bytes allocated in a still frame with all cameras", 0, () => WindowRows.With(_ =>
        {
            LoaderStage.LoadGameStage("Breakwater_1");
            ResourceManager.Instance!.InstantiateTemplate("Logic/Scene/CameraEffect", new(0, 25000, 0), Quaternion.Identity);
            var cameras = GameLogic.CreateGameCamera()!;
            var eye = cameras.Add<CameraFightRound>();
            GameLogic.ConfigGameCame(cameras.Get<Camera>()!, GameDefine.g_CameraOff, GameDefine.g_CameraFov);
            eye.SetFov(GameDefine.g_CameraFov);
            eye.InitCamera();
            foreach (var camera in World.FindComponents<Camera>())
                GameGlobal.Instance!.AssignCameraRenderTexture(camera);
            return Result.Allocates(static () => GameLoop.Frame(1 / 60f));
        })),
        new($"stages: a path through {WayPoints} points, against a bare search", 3, () =>
        {
            var points = LayOut();
            var paths = points[0].Owner.Parent!.Add<PathWay>();
            // The ends lie one step outside the columns, in the middle of rows 0 to 14, so walls
            // block the straight line.
            var (from, to) = (new Vector3(-1, 0, 7), new Vector3(Columns, 0, 7));
            var bare = new BareSearch(points, paths);
            var corners = paths.GetPathList(from, to, mustFind: true).Count;
            // Different counts would mean that the two sides do different work, and fewer than 3
            // corners that the walls don't block.
            if (corners < 3 || bare.Find(from, to) != corners)
                throw new InvalidOperationException($"{corners} corners, {bare.Find(from, to)} the bare way");
            var result = Result.Compare(() => Result.Repeat(10, () => paths.GetPathList(from, to, mustFind: true)), () => Result.Repeat(10, () => bare.Find(from, to)));
            World.Clear();
            return result;
        }),
    ];

    private static void Fill(ContentRows.Put add)
    {
        var picture = new Picture(512, 512);
        for (var i = 0; i < picture.Pixels.Length; i++)
            picture.Pixels[i] = new((byte)(i / 7), (byte)i, 0);
        add("Logic/Scene/PathWay", AssetKind.Template, new TemplateNode("PathWay", 1).Pack());
        for (var i = 0; i < Pieces; i++)
        {
            add($"picture{i}", AssetKind.Texture, TextureFile.Write(picture));
            var piece = TemplateText.Parse("piece", $"Piece\n  [SpriteRenderer]\n    Sprite: picture{i}", static _ => null);
            add($"piece{i}", AssetKind.Template, piece.Pack(), $"picture{i}");
        }
    }

    /// <summary>
    /// Piece i stands at X = i. Its asset has to be one that Fill adds.
    /// </summary>
    private static string SceneText()
    {
        var text = new StringBuilder("""
            <Root><Scene Name="Test" Rotate="0"><AmbientLight R="255" G="255" B="255" Intensity="1"/><SkyBox/><LightMap/><PathWay/>
            <DirectionalLight RotX="0" RotY="0" RotZ="0" R="0" G="0" B="0" Intensity="0"/>
            <Fog FogEnable="False" FogMode="Linear" FogDensity="0" FogStart="0" FogEnd="0" FogR="0" FogG="0" FogB="0"/>
            """);
        for (var i = 0; i < Pieces; i++)
            text.Append($"""<ScenePart Name="{i}" Asset="{StoredPath.Of($"piece{i}")}"><Transform><Position X="{i}" Y="0" Z="0"/><Rotation X="0" Y="0" Z="0"/></Transform></ScenePart>""");
        return text.Append("</Scene></Root>").ToString();
    }

    /// <summary>
    /// Makes rows and columns of points with walls between the columns. Each wall leaves a gap at one end, the upper and the lower in turn.
    /// </summary>
    private static WayPoint[] LayOut()
    {
        // Declares the layers: walls have one of their own.
        Vocabulary.Declare();
        var root = new SceneObject("PathWay");
        var rows = WayPoints / Columns;
        var points = Enumerable.Range(0, WayPoints).Select(i =>
        {
            var point = new SceneObject($"{i}", root).Add<WayPoint>();
            point.Transform.Position = new(i / rows, 0, i % rows);
            return point;
        }).ToArray();
        for (var i = 0; i < WayPoints; i++)
        {
            // -1 is dropped below, like numbers past either end. Point 14 ends its column, so 15,
            // which begins the next, isn't its neighbour.
            int[] near = [i % rows > 0 ? i - 1 : -1, i % rows < rows - 1 ? i + 1 : -1, i - rows, i + rows];
            // Points in one column are linked freely, columns only at the gap: 0 with 15 and 29
            // with 44, but not 14 with 29.
            points[i].mNearbyPointList = [.. near.Where(static other => other is >= 0 and < WayPoints)
                .Where(other => Math.Abs(other - i) == 1 || IsOpen(Math.Min(other, i) / rows, i % rows)).Select(other => points[other].Transform)];
        }
        for (var column = 0; column < Columns - 1; column++)
        {
            var wall = new SceneObject("Wall") { Layer = LoaderScene.g_SceneWallMask };
            // A wall is as long as a column but shifted by one: after column 0 it covers 0.5 to
            // 15.5 and leaves row 0 open, after column 1 it covers -1.5 to 13.5 and leaves row 14
            // open.
            wall.Transform.Position = new(column + 0.5f, 0, (rows - 1) / 2f + (column % 2 == 0 ? 1 : -1));
            wall.Add<BoxCollider>().Size = new(0.1f, 2, rows);
        }
        return points;

        // Has to match the shift of the walls, or links would lead through them.
        bool IsOpen(int column, int row) => column % 2 == 0 ? row == 0 : row == rows - 1;
    }

    /// <summary>The same search over plain arrays, with the same rays against the walls.</summary>
    private sealed class BareSearch(WayPoint[] points, PathWay walls)
    {
        private readonly Vector3[] _places = [.. points.Select(static point => point.Transform.Position)];
        /// <summary>
        /// Turns neighbours into indices once, before the timing starts.
        /// </summary>
        private readonly int[][] _near = [.. points.Select(point => point.mNearbyPointList.Select(near => Array.FindIndex(points, other => other.Transform == near)).ToArray())];
        private readonly float[] _lengths = new float[points.Length];
        private readonly float[] _estimates = new float[points.Length];
        private readonly int[] _parents = new int[points.Length];

        /// <summary>0 unknown, 1 open, 2 open and blocked from the target, 3 done.</summary>
        private readonly byte[] _states = new byte[points.Length];

        /// <summary>Returns how many corners the path has.</summary>
        public int Find(Vector3 from, Vector3 to)
        {
            // The other arrays keep old values, which does no harm: they are read only for places
            // that this search has reached and written.
            Array.Clear(_states);
            var (entry, nearest) = (-1, float.MaxValue);
            for (var i = 0; i < _places.Length; i++)
            {
                var distance = Vector3.Distance(from, _places[i]);
                // CanRayCast is true when something is in the way. The nearest place in sight of
                // the start is the entry, and there has to be one.
                if (distance < nearest && !walls.CanRayCast(from, _places[i]))
                    (entry, nearest) = (i, distance);
            }
            (_states[entry], _parents[entry], _lengths[entry], _estimates[entry]) = (1, -1, 0, 0);
            while (true)
            {
                var best = -1;
                for (var i = 0; i < _states.Length; i++)
                {
                    if (_states[i] is not (1 or 2))
                        continue;
                    // The first open place in sight of the target ends the search, whatever its
                    // estimate. A blocked one gets state 2, so its ray is cast only once.
                    if (_states[i] == 1 && !walls.CanRayCast(_places[i], to))
                        return Count(i, from, to);
                    _states[i] = 2;
                    if (best < 0 || _estimates[i] < _estimates[best])
                        best = i;
                }
                _states[best] = 3;
                foreach (var near in _near[best])
                {
                    var length = _lengths[best] + Vector3.Distance(_places[best], _places[near]);
                    if (_states[near] == 3 || _states[near] != 0 && length >= _lengths[near])
                        continue;
                    (_lengths[near], _estimates[near], _parents[near]) = (length, length + Vector3.Distance(_places[near], to), best);
                    // Keeps 2 for a place already known to be blocked, since a shorter way to it
                    // doesn't change its view.
                    _states[near] = Math.Max(_states[near], (byte)1);
                }
            }
        }

        /// <summary>
        /// Follows the parents back to the entry, whose parent is -1. The target counts and the
        /// start doesn't: 3 places give 4 corners, or 3 if the start can see past the entry to the
        /// next corner.
        /// </summary>
        private int Count(int last, Vector3 from, Vector3 to)
        {
            var (count, second, previous) = (1, to, to);
            for (var i = last; i >= 0; i = _parents[i])
            {
                // The answer isn't used; the ray only adds its time to the search.
                walls.CanRayCast(previous, _places[i]);
                (second, previous) = (previous, _places[i]);
                count++;
            }
            return walls.CanRayCast(from, second) ? count : count - 1;
        }
    }
}
