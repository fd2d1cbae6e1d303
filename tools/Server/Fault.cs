namespace Zvk.Server;

/// <summary>What can be made to go wrong with a request. The comments say what the number of a fault means ("so many").</summary>
public enum Fault
{
    /// <summary>The connection is reset as soon as the request has arrived.</summary>
    Refuse,

    /// <summary>The connection closes without a reply.</summary>
    NoReply,

    /// <summary>The reply comes so many milliseconds late.</summary>
    Delay,

    /// <summary>After so many bytes of the body nothing more comes, and the connection stays open.</summary>
    Stall,

    /// <summary>The connection closes after so many bytes of the body.</summary>
    Cut,

    /// <summary>The first byte of the body is wrong.</summary>
    WrongBytes,

    /// <summary>The reply announces so many bytes more than it has, then closes.</summary>
    WrongLength,

    /// <summary>The reply has this status, and a JSON object with an error in place of the answer.</summary>
    Status,

    /// <summary>The reply has this status (301, 302 or 307) and the address to go to. An address that leads back makes a loop.</summary>
    Redirect,
}

/// <summary>The faults that are switched on. Several for one route all apply.</summary>
public sealed class Faults
{
    private sealed class Entry(string route, Fault fault, int number, string address, int times)
    {
        public string Route = route;
        public Fault Fault = fault;
        public int Number = number;
        public string Address = address;
        public int Times = times;
    }

    private readonly List<Entry> _entries = [];

    /// <summary>Switches a fault on for a path, or with "*" for every path. It ends after so many requests.</summary>
    public void Add(string path, Fault fault, int number = 0, string address = "", int times = int.MaxValue)
    {
        lock (_entries)
            _entries.Add(new Entry(HttpRequest.RouteOf(path), fault, number, address, times));
    }

    public void Clear()
    {
        lock (_entries)
            _entries.Clear();
    }

    /// <summary>What goes wrong with this request: each fault with its number and address.</summary>
    internal Dictionary<Fault, (int Number, string Address)> Take(string route)
    {
        lock (_entries)
        {
            var taken = new Dictionary<Fault, (int, string)>();
            foreach (var entry in _entries.Where(entry => entry.Route == "*" || entry.Route == route))
            {
                if (taken.TryAdd(entry.Fault, (entry.Number, entry.Address)))
                    entry.Times--;
            }
            _entries.RemoveAll(entry => entry.Times == 0);
            return taken;
        }
    }
}
