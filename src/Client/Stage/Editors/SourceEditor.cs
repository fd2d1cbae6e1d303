using System.Xml.Linq;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Panels;
using Zvk.Engine.Platform;

namespace Zvk.Client.Stage.Editors;

/// <summary>An editor for one file among the game's sources. Saving replaces the whole file, or leaves it as it was.</summary>
public abstract class SourceEditor : Component
{
    protected const string Tag = "Edit";

    private string _fault = "";

    /// <summary>The path of the file that was just saved, until its author has closed the message.</summary>
    public string saveRes { get; private set; } = "";

    /// <summary>The scene that the editor was started with: it names what is edited.</summary>
    protected static string Edited => Scenes.Current;

    protected abstract void DrawPanel();

    protected override void BaseStart() => Panels.Show(Draw);

    protected override void BaseDestroyed() => Panels.Hide(Draw);

    /// <summary>Where the edited file lies in a folder of the game's sources.</summary>
    protected static string PathOf(string folder) => Path.Combine(Folders.Source ?? "", folder + Edited + StageFile.Suffix + ".xml");

    /// <summary>Saves a file and gives its path; empty on failure, and then the editor says why.</summary>
    protected string Save(string file, Func<XDocument> write)
    {
        // Scripts of the game can call this too, but only a developer's start names a folder of sources.
        if (Folders.Source is null)
            return Refuse("--source names the folder of the game's sources");
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            WholeFile.Write(file, PlaceElement.Write(write()), isPrivate: false);
            return file;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or FormatException or ArgumentException)
        {
            return Refuse(error.Message);
        }
    }

    protected string Refuse(string reason)
    {
        GameDebug.LogWarning(Tag, reason);
        _fault = reason;
        return "";
    }

    protected void Export(Func<string> export) => saveRes = export();

    private void Draw()
    {
        DrawPanel();
        if (saveRes != "" && Gui.Message(30, 20, "保存成功!", saveRes))
            saveRes = "";
        else if (_fault != "" && Gui.Message(30, 20, "保存失败!", _fault))
            _fault = "";
    }
}
