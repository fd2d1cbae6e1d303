using System.Collections;
using Zvk.Client.Core.Logging;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Assets;
using Zvk.Schema;

namespace Zvk.Client.Content;

// Bundles that load in the background: routines and callbacks, so that no frame waits for the disk.
public sealed partial class ResourceManager
{
    /// <summary>The load of one bundle, shared by all who want it meanwhile.</summary>
    public sealed class AssetLoadAsyncOperation
    {
        public bool done { get; internal set; }

        /// <summary>Null while it is under way, and when nothing came.</summary>
        public Asset? asset { get; internal set; }

        internal BundleLoad? Opening;

        /// <summary>The log has a line for the beginning of this load, so it gets one for the end.</summary>
        internal bool Logged;
    }

    /// <summary>One bundle of a request, after those that it needs.</summary>
    public sealed class AssetLoadAsyncJob
    {
        private readonly ResourceManager _manager;
        private readonly string _path;
        private readonly List<AssetLoadAsyncJob> _depends = [];
        private AssetLoadAsyncOperation? _operation;

        internal AssetLoadAsyncJob(ResourceManager manager, string path)
        {
            _manager = manager;
            _path = path;
        }

        public bool done => _operation is { done: true };

        /// <summary>Each bundle once, behind all that it needs.</summary>
        public List<AssetLoadAsyncJob> ReverseTraverse()
        {
            var order = new List<AssetLoadAsyncJob>();
            Add(this);
            return order;

            void Add(AssetLoadAsyncJob job)
            {
                if (order.Contains(job))
                    return;
                foreach (var needed in job._depends)
                    Add(needed);
                order.Add(job);
            }
        }

        /// <summary>A routine. The file is read beside those of the bundles it needs; only taking the asset waits for them.</summary>
        public IEnumerator Start()
        {
            if (_manager.GetResourceFromCache<Asset>(_path) is { } cached)
            {
                GameDebug.LogInfo(Tag, $"Resource was cached: [{_path}]");
                _operation = new() { asset = cached, done = true };
                yield break;
            }
            if (_manager._loading.TryGetValue(_path, out _operation))
            {
                while (!done)
                {
                    yield return null;
                    // Opened for a caller that never came for it.
                    if (!done && !_operation.Logged)
                        _manager.Finish(_path, _operation);
                }
                yield break;
            }
            GameDebug.LogInfo(Tag, $"Start to load resource: [{_path}]");
            var operation = _operation = _manager._loading[_path] = new() { Logged = true };
            if (_manager.DeduceResourcePhysicalPath(_path) is { } file)
            {
                yield return operation.Opening = Bundle.OpenInBackground(file);
                while (!_depends.TrueForAll(static needed => needed.done))
                    yield return null;
                if (!operation.done && operation.Opening.Result is { } bundle)
                    yield return bundle.TakeInBackground();
            }
            // A caller that could not wait may have finished it.
            if (!operation.done)
                _manager.Finish(_path, operation);
        }

        internal void Needs(AssetLoadAsyncJob other) => _depends.Add(other);
    }

    public delegate void AsyncLoadCallback(Asset? asset);

    private readonly Dictionary<string, AssetLoadAsyncOperation> _loading = [];
    private int _asyncJobCount;
    private int _inputLockCount;

    /// <summary>Something loads in the background. A scene change waits for its end.</summary>
    public bool IsBusy => _asyncJobCount > 0;

    public bool Unloading => false;

    /// <summary>
    /// Calls back with the asset, or with null after the warning. Never within this call but for an empty path.
    /// </summary>
    public void GetResourceByTypeAsync<T>(string? resRefPath, Action<T?>? callback, bool lockInput = false) where T : Asset
    {
        if (DeduceStaticResorucePath(resRefPath) is not { } name)
        {
            WarnMissing(resRefPath);
            callback?.Invoke(null);
            return;
        }
        StartResourceLoadAsync(lockInput);
        GetResourceAsync<T>(name, asset => FinishResourceLoadAsync(resRefPath, asset, callback, lockInput));
    }

    public void GetResourceAsync<T>(string resRefPath, Action<T?>? callback) where T : Asset =>
        StartRoutine(FetchSingleAssetAsync(DeduceResourceRealPath(resRefPath), callback));

    /// <summary>Start it as a routine.</summary>
    public IEnumerator FetchSingleAssetAsync<T>(string resRealPath, Action<T?>? callback) where T : Asset
    {
        var jobs = CreateAsyncLoadJobs(resRealPath).ReverseTraverse();
        var pending = jobs.Count;
        _asyncJobCount += jobs.Count;
        foreach (var job in jobs)
            StartRoutine(JobStartDelegate(job, () => pending--));
        do
            yield return null;
        while (pending > 0);
        _asyncJobCount -= jobs.Count;
        callback?.Invoke(GetResourceFromCache<T>(resRealPath));
    }

    /// <summary>The bundle's job, with one for each other bundle that it needs.</summary>
    public AssetLoadAsyncJob CreateAsyncLoadJobs(string resRealPath)
    {
        var jobs = new Dictionary<string, AssetLoadAsyncJob>();
        var above = new HashSet<string>();
        return Create(resRealPath);

        AssetLoadAsyncJob Create(string path)
        {
            var job = jobs[path] = new(this, path);
            above.Add(path);
            foreach (var needed in GetDirectDependencies(path) ?? [])
            {
                // A bundle that needs itself in the end would wait for ever.
                if (above.Contains(needed) || above.Count > MaxRecursiveDepth + 1)
                    LogTooDeep(path);
                else
                    job.Needs(jobs.TryGetValue(needed, out var known) ? known : Create(needed));
            }
            above.Remove(path);
            return job;
        }
    }

    public void Preload(string resRefPath, AsyncLoadCallback? callback, bool lockInput = false) =>
        GetResourceByTypeAsync<Asset>(resRefPath, asset => callback?.Invoke(asset), lockInput);

    private IEnumerator JobStartDelegate(AssetLoadAsyncJob job, Action callback)
    {
        yield return job.Start();
        callback();
    }

    private void StartResourceLoadAsync(bool lockInput)
    {
        if (lockInput && _inputLockCount++ == 0)
            UIBaseProcess.Instance?.SetLockFlag(LockInputFlag.AsyncLoad, true);
    }

    private void FinishResourceLoadAsync<T>(string? resRefPath, T? asset, Action<T?>? callback, bool lockInput) where T : Asset
    {
        if (lockInput && --_inputLockCount == 0)
            UIBaseProcess.Instance?.SetLockFlag(LockInputFlag.AsyncLoad, false);
        if (asset is null)
            WarnMissing(resRefPath);
        callback?.Invoke(asset);
    }

    /// <summary>Ends the load, whatever is still missing.</summary>
    private void Finish(string path, AssetLoadAsyncOperation operation)
    {
        if (operation.Opening is { } opening)
            operation.asset = Keep(path, opening.Wait());
        operation.done = true;
        if (operation.Logged)
            GameDebug.LogInfo(Tag, $"Resource loaded: [{path}]");
        _loading.Remove(path);
    }

    /// <summary>For a caller that needs a bundle now which is on its way: true when there was such a load.</summary>
    private bool FinishRunningLoad(string path)
    {
        if (!_loading.TryGetValue(path, out var operation))
            return false;
        Finish(path, operation);
        return true;
    }

    /// <summary>Its routines end with the manager; the next one must be able to open the same bundles.</summary>
    private void AbandonLoads()
    {
        foreach (var operation in _loading.Values)
            operation.Opening?.Wait()?.Unload(withAssets: true);
        _loading.Clear();
        _awaited.Clear();
    }
}
