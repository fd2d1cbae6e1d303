using Xunit.Sdk;
using Xunit.v3;
using Zvk.Packer;

// Bundles find what they need by one way for all.
[assembly: Parallelization(Mode = ParallelMode.None)]

namespace Zvk.Tests.Packer;

/// <summary>Sources in a folder of their own, which goes with the test.</summary>
public sealed class SmallGame : IDisposable
{
    public string Folder { get; } = Directory.CreateTempSubdirectory("pack").FullName;

    public string Sources => Path.Combine(Folder, "game");

    public string Output => Path.Combine(Folder, "out");

    public void Dispose() => Directory.Delete(Folder, recursive: true);

    public void Write(string path, string content)
    {
        path = Path.Combine(Sources, path);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, content);
    }

    public IReadOnlyList<Mistake> Pack() => new Game(Sources).Pack(Output);
}
