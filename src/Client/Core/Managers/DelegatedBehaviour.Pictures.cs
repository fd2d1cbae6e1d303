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
    /// <summary>The address of a picture, and the picture.</summary>
    internal static readonly NamedEvent<string, Texture> WWWTextureSuccess = new("OnWWWTextureSuccess");

    internal static readonly NamedEvent<string> WWWTextureFailure = new("OnWWWTextureFailure");

    /// <summary>Announces the picture as <see cref="WWWTextureSuccess"/>, or <see cref="WWWTextureFailure"/>.</summary>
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
            GameDebug.LogWarning("SetWWWTexture Error", download.Error ?? "It is no picture");
            WWWTextureFailure.Broadcast(url);
        }
    }

    /// <summary>
    /// Tries several times, with the player's input locked, and ends with one of the callbacks. The picture has its own size:
    /// <paramref name="width"/> and <paramref name="height"/> are what the caller expects.
    /// </summary>
    public void RemoteFetcherForTexture2D(string url, int width, int height, Action<Texture>? callback, Action? failCallback = null)
    {
        var fetcher = Owner.Add<RemoteFetcher>();
        fetcher.StartFetch(url, done =>
        {
            var texture = Read(done.Data);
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
