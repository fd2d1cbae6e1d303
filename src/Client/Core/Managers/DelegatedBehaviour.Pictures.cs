using System.Collections;
using Zvk.Client.Content;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Logging;
using Zvk.Client.Net.Http;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;

namespace Zvk.Client.Core.Managers;

// Pictures from the network.
public abstract partial class DelegatedBehaviour
{
    /// <summary>A picture has arrived: its address, and its texture.</summary>
    internal static readonly NamedEvent<string, Texture> WWWTextureSuccess = new("OnWWWTextureSuccess");

    internal static readonly NamedEvent<string> WWWTextureFailure = new("OnWWWTextureFailure");

    /// <summary>Downloads a picture and announces it as <see cref="WWWTextureSuccess"/>, or else <see cref="WWWTextureFailure"/>.</summary>
    public Routine SetWWWTexture(string url)
    {
        return StartRoutine(Steps());

        IEnumerator Steps()
        {
            var download = new Download(url);
            yield return download;
            if (Read(download.Data) is { } texture)
            {
                WWWTextureSuccess.Broadcast(url, texture);
                yield break;
            }
            GameDebug.LogWarning("SetWWWTexture Error", download.Error ?? "The file is not a picture");
            WWWTextureFailure.Broadcast(url);
        }
    }

    /// <summary>
    /// Downloads a picture, in several attempts if need be, and calls one of the callbacks. The player's input is locked meanwhile. The
    /// texture keeps the size of the file: <paramref name="width"/> and <paramref name="height"/> are only what the caller expects.
    /// </summary>
    public void RemoteFetcherForTexture2D(string url, int width, int height, Action<Texture>? callback, Action? failCallback = null)
    {
        var fetcher = Owner.Add<RemoteFetcher>();
        fetcher.StartFetch(url, download =>
        {
            var texture = Read(download.Data);
            fetcher.Destroy();
            if (texture is null)
                failCallback?.Invoke();
            else
                callback?.Invoke(texture);
        }, () =>
        {
            fetcher.Destroy();
            failCallback?.Invoke();
        });
    }

    private static Texture? Read(byte[]? file) => file is null ? null : GifDecoder.DecodeFirst(file) ?? Texture.Decode(file);
}
