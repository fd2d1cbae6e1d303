/*
 * Opens the Stages window and takes one picture with no filter and one with each filter, under
 * names that begin with "filter-". The local function Show adds a filter to a camera, photographs
 * the scene and removes the filter again, so the filters never add up. Nothing is compared: a
 * person has to judge the pictures.
 */
namespace Zvk.Tests.Journeys;

public sealed class FilterTests : IDisposable
{
    private readonly string _data = Directory.CreateTempSubdirectory("journey").FullName;

    public void Dispose() => Directory.Delete(_data, recursive: true);

    /// <summary>Leaves a picture of the breakwater through each filter, to be looked at.</summary>
    [Fact]
    public void A_stage_can_be_seen_through_each_filter()
    {
        using var visit = new Visit(_data, "960x540", more: ["--window", "Stages"]);
        // The camera has a bloom of its own, which would otherwise mix into each picture.
        visit.Do("""
            wait Stages/Bar/Open
            step 30
            script CS.World.Find("CameraPlayer"):Get(CS.Bloom).Enabled = false
            step
            """);
        visit.Picture("filter-none");
        // Only solid things have a depth, so a board is put among the painted pieces.
        visit.Run("""
            local board = CS.SceneObject("Board")
            board.Layer = CS.Layers.Find("SceneMain")
            board.Transform.Position, board.Transform.LocalScale = CS.Vector3(-4, 3, 40), CS.Vector3(6, 9, 1)
            local mesh = board:Add(CS.MeshRenderer)
            mesh.Mesh, mesh.SharedMaterial = CS.Mesh.Quad, CS.Material(CS.Shader.Solid)
            """);
        Show("DepthBuffer", "", camera: "Place");
        // The board serves the depth picture alone and must not stand in the later ones.
        visit.Do("""script CS.World.Find("Board"):DestroyNow()""");
        Show("Bloom", "m_brightnessThreshold = 0.7, m_blurIteration = 4, m_downsample = 2, m_bloomIntensive = 3, m_bloomThreshold = 0.1", "Blur");
        Show("GaussianBlur", "m_blurIteration = 3, m_downsample = 2", "Blur");
        Show("MotionBlur", "m_blurAmount = 0.85");
        Show("RadialRotateBlur", "", "RadialBlur");
        Show("RadialScaleBlur", "", "RadialBlur");
        foreach (var filter in new[] { "Grayscale", "Inverse", "Antialiasing" })
            Show(filter, "");
        visit.Leave();

        // The values are the inside of a Lua table, so an empty string sets nothing. The shader
        // has the filter's name unless another is given.
        void Show(string filter, string values, string? shader = null, string camera = "Front")
        {
            // The variable filter is global, because a later script has to destroy it.
            visit.Run($$"""
                filter = CS.World.Find("{{camera}}"):Add(CS.{{filter}})
                filter.m_shader = CS.ResourceManager.Instance:AcquireAssetObject("Shader/Filters/{{shader ?? filter}}", filter)
                for name, value in pairs { {{values}} } do
                  filter[name] = value
                end
                """);
            // Moves the view first, so that a filter that depends on motion has some to show.
            visit.Do("click Stages/Bar/Left\nstep 12");
            visit.Picture($"filter-{filter}");
            // Returns to the middle and waits, so that the next filter starts from the same view.
            visit.Do("script filter:DestroyNow()\nclick Stages/Bar/Middle\nstep 40");
        }
    }
}
