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
    private bool _isClosing;

    /// <summary>The path of the file that was just saved, until its author has closed the message.</summary>
    public string saveRes { get; private set; } = "";

    /// <summary>The scene that the editor was started with: it names what is edited.</summary>
    protected static string Edited => Scenes.Current;

    /// <summary>Saves the file and gives its path; empty on failure, and then the old file stays.</summary>
    public abstract string ExportXML();

    protected abstract void DrawPanel();

    protected override void BaseStart() => Panels.Show(Draw);

    protected override void BaseDestroyed()
    {
        Panels.Hide(Draw);
        Application.MayClose = null;
    }

    /// <summary>Where the edited file lies in a folder of the game's sources.</summary>
    protected static string PathOf(string folder) => Path.Combine(Folders.Source ?? "", folder + Path.GetFileName(Edited) + StageFile.Suffix + ".xml");

    /// <summary>Saves a file and gives its path; empty on failure, and then the editor says why.</summary>
    protected string Save(string file, Func<XDocument> write)
    {
        // Scripts of the game can call this too, but only a developer's start names a folder of sources.
        if (Folders.Source is null)
            return Refuse("--source names the folder of the game's sources");
        try
        {
            var content = PlaceElement.Write(write());
            // Nothing is saved then: it only matters whether the file is up to date.
            if (_isClosing)
                return File.Exists(file) && content.AsSpan().SequenceEqual(File.ReadAllBytes(file)) ? file : "";
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            WholeFile.Write(file, content, isPrivate: false);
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

    protected void Export(Func<string> export)
    {
        _fault = "";
        saveRes = export();
    }

    private void Draw()
    {
        if (_fault == "")
            Application.MayClose = MayClose;
        DrawPanel();
        if (saveRes != "" && Gui.Message(30, 20, "保存成功!", saveRes))
            saveRes = "";
        else if (_fault != "" && Gui.Message(30, 20, "没有保存!", _fault))
            _fault = "";
    }

    /// <summary>While something isn't saved, the author has to close the window twice.</summary>
    private bool MayClose()
    {
        _isClosing = true;
        var isSaved = ExportXML() != "";
        _isClosing = false;
        if (!isSaved)
            Refuse("再关闭一次窗口, 就放弃没有保存的修改");
        return isSaved;
    }
}
