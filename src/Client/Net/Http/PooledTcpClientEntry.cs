using System.Net.Sockets;
using Zvk.Client.Core.Logging;

namespace Zvk.Client.Net.Http;

/// <summary>The connections to one server end point, oldest first, including those that web sockets use.</summary>
public sealed class PooledTcpClientEntry(AddressFamily addressFamily, int capacity)
{
    public AddressFamily AddressFamily => addressFamily;

    private readonly List<PooledTcpClient> _clients = new(capacity);
    private readonly Lock _lock = new();

    /// <summary>The newest idle connection that is still alive, else a new unconnected one; null when all are in use.</summary>
    public PooledTcpClient? AcquireClient()
    {
        lock (_lock)
        {
            for (var i = _clients.Count - 1; i >= 0; i--)
            {
                var client = _clients[i];
                if (client.InUse)
                    continue;
                if (client.Reusable)
                {
                    GameDebug.LogInfo("TCP", $"Reuse previous connection: {client.UriInfo}");
                    client.InUse = true;
                    return client;
                }
                GameDebug.LogInfo("TCP", $"Remove dead tcp connection: {client.UriInfo}");
                client.Close();
                _clients.RemoveAt(i);
            }
            if (_clients.Count >= capacity)
                return null;

            GameDebug.LogInfo("TCP", "Create new tcp connection");
            var created = new PooledTcpClient(addressFamily) { InUse = true };
            _clients.Add(created);
            return created;
        }
    }

    public void CloseIdle()
    {
        lock (_lock)
        {
            foreach (var client in _clients.Where(static client => !client.InUse))
                client.Close();
        }
    }

    public void CloseAll()
    {
        lock (_lock)
        {
            GameDebug.LogInfo("TCP", $"Going to close connections: {_clients.Count}");
            foreach (var client in _clients)
                client.Close();
            _clients.Clear();
        }
    }
}
