using System.Collections;
using Zvk.Client.Core.Logging;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Assets;
using Zvk.Schema;

namespace Zvk.Client.Content;

// Loads bundles in the background, with routines and callbacks, so that no frame waits for the disk.
public sealed partial class ResourceManager
{
    /// <summary>The load of one bundle, shared by all who request it meanwhile.</summary>
    public sealed class AssetLoadAsyncOperation
    {
        public bool done { get; internal set; }

        /// <summary>Null while the load is under way, and when it has failed.</summary>
        public Asset? asset { get; internal set; }

        internal BundleLoad? Opening;

        /// <summary>True when the log has a line for the beginning of this load, and so gets one for the end.</summary>
        internal bool Logged;
    }

    /// <summary>Loads one bundle of a request. Each of its dependencies has a job of its own.</summary>
    public sealed class AssetLoadAsyncJob
    {
        private readonly ResourceManager _manager;
        private readonly string _path;
        private readonly List<AssetLoadAsyncJob> _dependencies = [];
        private AssetLoadAsyncOperation? _operation;

        internal AssetLoadAsyncJob(ResourceManager manager, string path)
        {
            _manager = manager;
            _path = path;
        }

        public bool done => _operation is { done: true };

        /// <summary>This job and those of all dependencies: each bundle once, after its own dependencies.</summary>
        public List<AssetLoadAsyncJob> ReverseTraverse()
        {
            var order = new List<AssetLoadAsyncJob>();
            Add(this);
            return order;

            void Add(AssetLoadAsyncJob job)
            {
                if (order.Contains(job))
                    return;
                foreach (var dependency in job._dependencies)
                    Add(dependency);
                order.Add(job);
            }
        }

        /// <summary>
        /// A routine that loads the bundle. Its file is read at the same time as those of its dependencies; only taking the asset out of
        /// it waits for them.
        /// </summary>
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
                    // The bundle was opened ahead for a caller that hasn't requested it, so nobody else finishes the load.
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
                while (!_dependencies.TrueForAll(static dependency => dependency.done))
                    yield return null;
                if (!operation.done && operation.Opening.Result is { } bundle)
                    yield return bundle.TakeInBackground();
            }
            // A caller that needed the bundle at once may have finished the load.
            if (!operation.done)
                _manager.Finish(_path, operation);
        }

        internal void Needs(AssetLoadAsyncJob other) => _dependencies.Add(other);
    }

    public delegate void AsyncLoadCallback(Asset? asset);

    private readonly Dictionary<string, AssetLoadAsyncOperation> _loading = [];
    private int _asyncJobCount;
    private int _inputLockCount;

    /// <summary>Whether anything loads in the background. A change of scene waits for its end.</summary>
    public bool IsBusy => _asyncJobCount > 0;

    public bool Unloading => false;

    /// <summary>
    /// Calls back with the asset, or logs a warning and calls back with null. Except for an empty path, the callback never comes before
    /// this method returns.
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

    /// <summary>A routine that loads a bundle with its dependencies.</summary>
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

    /// <summary>Creates the job for a bundle, with one for each of its dependencies.</summary>
    public AssetLoadAsyncJob CreateAsyncLoadJobs(string resRealPath)
    {
        var jobs = new Dictionary<string, AssetLoadAsyncJob>();
        var ancestors = new HashSet<string>();
        return Create(resRealPath);

        AssetLoadAsyncJob Create(string path)
        {
            var job = jobs[path] = new(this, path);
            ancestors.Add(path);
            foreach (var dependency in GetDirectDependencies(path) ?? [])
            {
                // A bundle that depends on itself, through others, would wait for ever.
                if (ancestors.Contains(dependency) || ancestors.Count > MaxRecursiveDepth + 1)
                    LogTooDeep(path);
                else
                    job.Needs(jobs.TryGetValue(dependency, out var existing) ? existing : Create(dependency));
            }
            ancestors.Remove(path);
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

    /// <summary>Finishes a load now. Waits for the file if need be.</summary>
    private void Finish(string path, AssetLoadAsyncOperation operation)
    {
        if (operation.Opening is { } opening)
            operation.asset = Keep(path, opening.Wait());
        operation.done = true;
        if (operation.Logged)
            GameDebug.LogInfo(Tag, $"Resource loaded: [{path}]");
        _loading.Remove(path);
    }

    /// <summary>For a caller that needs a bundle at once: finishes the load that is under way. False when there is none.</summary>
    private bool FinishRunningLoad(string path)
    {
        if (!_loading.TryGetValue(path, out var operation))
            return false;
        Finish(path, operation);
        return true;
    }

    /// <summary>
    /// Closes the bundles of all loads under way. Their routines end with the manager, and the next manager must be able to open the same
    /// bundles.
    /// </summary>
    private void AbandonLoads()
    {
        foreach (var operation in _loading.Values)
            operation.Opening?.Wait()?.Unload(withAssets: true);
        _loading.Clear();
        _upcoming.Clear();
    }
}
