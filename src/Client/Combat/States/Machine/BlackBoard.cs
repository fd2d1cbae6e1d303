/*
 * Keeps objects by name and raises an event that carries the board and the kind of change, but not
 * the name. The table is changed before the event is raised, so handlers already see the new
 * content.
 */
using Zvk.Client.Core.Logging;

namespace Zvk.Client.Combat.States.Machine;

public enum BlackBoardEventType
{
    Add = 0,
    Remove = 1,
    Modify = 2,
}

public delegate void BlackBoardEvent(BlackBoard board, BlackBoardEventType change);

/// <summary>Named values that all states of a machine share.</summary>
public sealed class BlackBoard
{
    private const string Tag = "BlackBoard";

    private readonly Dictionary<string, object?> _data = [];

    public event BlackBoardEvent? OnBlackBoardEvent;

    public bool HaveDatas => _data.Count > 0;

    public void AddData(string name, object? data)
    {
        // Must be worked out before the write, because afterwards the name is present either way.
        // Adding one name twice raises Add, then Modify, even for an equal value.
        var change = _data.ContainsKey(name) ? BlackBoardEventType.Modify : BlackBoardEventType.Add;
        _data[name] = data;
        OnBlackBoardEvent?.Invoke(this, change);
    }

    /// <summary>Returns the removed value.</summary>
    public object? RemoveData(string name)
    {
        if (_data.Remove(name, out var data))
            OnBlackBoardEvent?.Invoke(this, BlackBoardEventType.Remove);
        // Null for an unknown name as well as for a stored null.
        return data;
    }

    /// <summary>Raises the event for a value whose content has changed.</summary>
    public void UpdateData(string name)
    {
        if (_data.ContainsKey(name))
            OnBlackBoardEvent?.Invoke(this, BlackBoardEventType.Modify);
    }

    public T? GetData<T>(string name) where T : class
    {
        // A stored null is returned without a warning, and a value of another type makes the cast
        // throw.
        if (_data.TryGetValue(name, out var data))
            return (T?)data;
        GameDebug.LogWarning(Tag, $"Failed to find name : {name}");
        return null;
    }

    /// <summary>Removes everything without raising events.</summary>
    public void ClearData() => _data.Clear();

    public void PrintData()
    {
        foreach (var (name, data) in _data)
            GameDebug.Log(Tag, $"{name} = {data}");
    }
}
