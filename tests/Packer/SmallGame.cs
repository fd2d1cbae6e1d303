using Xunit.Sdk;
using Xunit.v3;
using Zvk.Packer;

// Bundle.Resolve is one static for all tests.
[assembly: Parallelization(Mode = ParallelMode.None)]

namespace Zvk.Tests.Packer;

/// <summary>A game whose sources lie in a temporary folder, which is deleted after the test.</summary>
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
