using System.Collections;
using System.Globalization;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Time;
using Zvk.Client.Net.Http;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Widgets.Sprites;

namespace Zvk.Client.Content;

/// <summary>Shows pictures from the network and keeps a copy of each, so that it is downloaded only once.</summary>
public sealed class AsyncImageDownload : Component
{
    private static readonly Lock _writing = new();
    private static AsyncImageDownload? _instance;

    private string _folder = "";

    /// <summary>Created on first use. It survives scene changes.</summary>
    public static AsyncImageDownload Instance =>
        _instance.Alive() ?? (_instance = new SceneObject(nameof(AsyncImageDownload)) { SurvivesSceneLoads = true }.Add<AsyncImageDownload>());

    /// <summary>A routine for the caller to run. The widget is black until the picture is there, and stays so if none comes.</summary>
    public IEnumerator SetAsyncImage(string? url, TextureWidget texture)
    {
        texture.mainTexture = Texture.Black;
        if (string.IsNullOrEmpty(url))
        {
            yield return null;
            yield break;
        }
        var file = Path.Combine(_folder, ((int)StringHash.CalculateHash(url)).ToString(CultureInfo.InvariantCulture));
        Picture? picture = null;
        yield return Loom.Async(() => Load(file), loaded => picture = loaded);
        if (picture is null)
        {
            var download = new Download(url);
            yield return download;
            if (download.Data is { } data)
                yield return Loom.Async(() => Picture.Decode(data), decoded => Keep(file, picture = decoded));
        }
        if (picture is not null && texture.IsAlive())
            texture.mainTexture = new Texture(picture);
    }

    protected override void OnCreated()
    {
        _folder = Path.Combine(Folders.Persistent, "ImageCache");
        Directory.CreateDirectory(_folder);
    }

    /// <summary>Reads the saved copy. A damaged one is deleted, so that the picture is downloaded again.</summary>
    private static Picture? Load(string file)
    {
        if (!File.Exists(file))
            return null;
        var picture = Picture.Decode(File.ReadAllBytes(file));
        if (picture is null)
            File.Delete(file);
        return picture;
    }

    private static void Keep(string file, Picture? picture)
    {
        if (picture is null)
            return;
        // Two widgets may wait for the same picture.
        lock (_writing)
            WholeFile.Write(file, picture.EncodePng());
    }
}
