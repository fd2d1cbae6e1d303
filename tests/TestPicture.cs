using Zvk.Engine.Graphics;

namespace Zvk.Tests;

/// <summary>
/// Saves the last picture of a drawing test: of a failed one in "pictures" beside the test program, and of every one in the folder that
/// ZVK_PICTURES names, if it is set.
/// </summary>
internal static class TestPicture
{
    public static void Save(object test, Picture? picture)
    {
        var folder = Environment.GetEnvironmentVariable("ZVK_PICTURES");
        if (folder is null && TestContext.Current.TestState is { Result: TestResult.Failed })
            folder = Path.Combine(AppContext.BaseDirectory, "pictures");
        if (folder is null || picture is null)
            return;
        Directory.CreateDirectory(folder);
        File.WriteAllBytes(Path.Combine(folder, $"{test.GetType().Name}.{TestContext.Current.TestMethod?.MethodName}.png"), picture.EncodePng());
    }

    /// <summary>Checks the colour of a pixel. Its position is counted from the middle of the picture.</summary>
    public static void AssertColor(Color32 expected, Picture picture, float x, float y, int tolerance)
    {
        var at = picture[(int)(picture.Width / 2 + x), (int)(picture.Height / 2 + y)];
        var off = Math.Max(Math.Max(Math.Abs(at.R - expected.R), Math.Abs(at.G - expected.G)), Math.Abs(at.B - expected.B));
        Assert.True(off <= tolerance, $"{x}, {y} pixels from the middle there is {at}, not {expected}");
    }
}
