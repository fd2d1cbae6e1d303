using System.Globalization;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Logging;

namespace Zvk.Client.Core.Data;

/// <summary>Gets the new value of a data path.</summary>
public delegate void DataBindingCallback(object? data);

/// <summary>
/// A table of values by path ("zvk/item/7"), with subscribers for each path. It keeps references, no copies. Every write notifies the
/// subscribers, even when the value stays the same. Paths neither begin nor end with a slash.
/// </summary>
public sealed class DataBinding
{
    private readonly Dictionary<string, DataBindingEntry> _entries = [];

    /// <summary>The table doesn't keep the callback alive: hold the callback or the returned record.</summary>
    public DataBindingContext Bind(string key, DataBindingCallback? callback, bool autoTrigger = false)
    {
        EntryOf(key).Connect(callback, autoTrigger);
        return new(key, callback);
    }

    /// <summary>Removes only this very delegate; the value stays.</summary>
    public DataBindingContext Unbind(string key, DataBindingCallback? callback)
    {
        if (_entries.TryGetValue(key, out var entry))
            entry.Disconnect(callback);
        return new(key, callback);
    }

    public void SetData(string key, object? data) => EntryOf(key).Data = data;

    public object? GetData(string key) => _entries.TryGetValue(key, out var entry) ? entry.Data : null;

    public void SetDataAs<T>(string key, T? data) => SetData(key, data);

    /// <summary>The default of T when there is no value or it is not a T: nothing is converted.</summary>
    public T? GetDataAs<T>(string key) => GetData(key) is T data ? data : default;

    /// <summary>
    /// Converts a number of any type, or a text of digits, to a whole number, since scripts may have stored either. Anything else counts as
    /// 0.
    /// </summary>
    public static long ToNumber(object? data) => data switch
    {
        string text => long.TryParse(text, CultureInfo.InvariantCulture, out var number) ? number : 0,
        float or double => (long)Convert.ToDouble(data, CultureInfo.InvariantCulture),
        IConvertible => Convert.ToInt64(data, CultureInfo.InvariantCulture),
        _ => 0,
    };

    public bool IsBinded(string key) => _entries.TryGetValue(key, out var entry) && entry.IsConnected;

    /// <summary>Drops every value and every subscriber.</summary>
    public void Clear() => _entries.Clear();

    private DataBindingEntry EntryOf(string key)
    {
        if (!_entries.TryGetValue(key, out var entry))
            _entries[key] = entry = new();
        return entry;
    }

    public sealed class DataBindingEntry
    {
        private readonly WeakEvent<DataBindingCallback> _subscribers = new();
        private object? _data;

        public object? Data
        {
            get => _data;
            set
            {
                _data = value;
                _subscribers.Invoke(static (callback, data) => callback(data), value);
            }
        }

        public bool IsConnected => _subscribers;

        public void Connect(DataBindingCallback? callback, bool autoTrigger)
        {
            if (callback is null)
                return;
            _subscribers.Add(callback);
            if (!autoTrigger)
                return;
            try
            {
                callback(_data);
            }
            catch (Exception error)
            {
                GameDebug.LogError("DataBinding", error);
            }
        }

        public void Disconnect(DataBindingCallback? callback)
        {
            if (callback is not null)
                _subscribers.Remove(callback);
        }
    }
}
