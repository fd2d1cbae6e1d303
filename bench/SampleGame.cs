using Zvk.Client.Scene;
using Zvk.Client.Start;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Bench;

/// <summary>Measures with the content of the sample game.</summary>
internal static class SampleGame
{
    /// <summary>Begins in an empty scene, and leaves one.</summary>
    public static T Measure<T>(Func<T> measure)
    {
        DrawingRows.Start();
        Vocabulary.Declare();
        var data = ContentRows.UseNewFolder();
        Folders.BuiltIn = Path.Combine(AppContext.BaseDirectory, "game");
        try
        {
            World.Clear();
            return measure();
        }
        finally
        {
            GameGlobal.TakeApart();
            World.Clear();
            GameLoop.Stepped = false;
            Directory.Delete(data, recursive: true);
        }
    }
}
