using System.Net.NetworkInformation;

namespace Zvk.Client.Net.Http;

/// <summary>How this machine reaches a network. Looked up when its addresses change, so asking every frame costs nothing.</summary>
public static class NetworkReachability
{
    public const int NotReachable = 0;
    public const int CarrierNetwork = 1;
    public const int LocalNetwork = 2;

    private static volatile int _kind;

    /// <summary>What is put here holds until the addresses change again.</summary>
    public static int Kind { get => _kind; set => _kind = value; }

    static NetworkReachability()
    {
        _kind = LookUp();
        NetworkChange.NetworkAddressChanged += (_, _) => _kind = LookUp();
    }

    private static int LookUp()
    {
        var kinds = NetworkInterface.GetAllNetworkInterfaces()
            .Where(network => network.OperationalStatus is OperationalStatus.Up or OperationalStatus.Unknown && network.NetworkInterfaceType != NetworkInterfaceType.Loopback)
            .Select(network => network.NetworkInterfaceType is NetworkInterfaceType.Wwanpp or NetworkInterfaceType.Wwanpp2 ? CarrierNetwork : LocalNetwork);
        return kinds.DefaultIfEmpty(NotReachable).Max();
    }
}
