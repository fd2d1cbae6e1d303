using Zvk.Client.Core.Logging;
using Zvk.Engine.Assets;

namespace Zvk.Client.Content;

public sealed partial class ResourceManager
{
    /// <summary>A loaded asset with the bundle that it came from.</summary>
    public sealed class AssetContext(Bundle? bundle, Asset? asset)
    {
        public Bundle? bundle { get; private set; } = bundle;
        public Asset? asset { get; private set; } = asset;

        public void Unload(bool unloadLoadedAsset)
        {
            asset = null;
            if (bundle is null)
                return;
            GameDebug.LogInfo(Tag, $"--Unload [{bundle.Name}]: {unloadLoadedAsset}");
            bundle.Unload(unloadLoadedAsset);
            bundle = null;
        }
    }

    /// <summary>Loaded assets by the real path of their bundles.</summary>
    public sealed class AssetCache
    {
        private readonly Dictionary<string, AssetContext> _entries = [];

        /// <summary>Null when no entry has that asset.</summary>
        public AssetContext? FindContext(Asset asset) => _entries.Values.FirstOrDefault(entry => entry.asset == asset);

        /// <summary>Unloads all bundles. Their assets are destroyed as well, or else stay with those who use them.</summary>
        public void Unload(bool unloadAsset)
        {
            GameDebug.LogInfo(Tag, "<<< Asset cache unload begin >>>");
            foreach (var (path, entry) in _entries)
            {
                entry.Unload(unloadAsset);
                GameDebug.LogInfo(Tag, $"Removed resource from cache: [{path}]: {unloadAsset}");
            }
            _entries.Clear();
            GameDebug.LogInfo(Tag, "<<< Asset cache unload end >>>");
        }

        internal AssetContext? Find(string path) => _entries.GetValueOrDefault(path);

        internal void Put(string path, AssetContext entry) => _entries[path] = entry;

        /// <summary>Moves the entries with such paths to another cache.</summary>
        internal void Move(Predicate<string> matches, AssetCache other)
        {
            foreach (var (path, entry) in _entries.Where(pair => matches(pair.Key)).ToArray())
            {
                _entries.Remove(path);
                other.Put(path, entry);
            }
        }

        internal void Unload(Predicate<Asset> matches, bool unloadAsset)
        {
            foreach (var (path, entry) in _entries.Where(pair => pair.Value.asset is { } asset && matches(asset)).ToArray())
            {
                entry.Unload(unloadAsset);
                _entries.Remove(path);
            }
        }
    }
}
