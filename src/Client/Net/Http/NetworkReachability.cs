using System.Net.NetworkInformation;

namespace Zvk.Client.Net.Http;

/// <summary>How this machine reaches a network. Looked up when its addresses change, so asking every frame costs nothing.</summary>
public static class NetworkReachability
{
    public const int NotReachable = 0;
    public const int CarrierNetwork = 1;
    public const int LocalNetwork = 2;

    /// <summary>Some systems keep such things from programs that may well use the network.</summary>
    private const int Unwatched = LocalNetwork;

    private static volatile int _kind;

    /// <summary>What is put here holds until the addresses change again.</summary>
    public static int Kind { get => _kind; set => _kind = value; }

    static NetworkReachability()
    {
        try
        {
            NetworkChange.NetworkAddressChanged += (_, _) => _kind = LookUp();
            _kind = LookUp();
        }
        catch (NetworkInformationException)
        {
            _kind = Unwatched;
        }
    }

    /// <summary>Also runs on a thread of the system's, where an exception would end the program.</summary>
    private static int LookUp()
    {
        try
        {
            var kinds = NetworkInterface.GetAllNetworkInterfaces()
                .Where(network => network.OperationalStatus is OperationalStatus.Up or OperationalStatus.Unknown && network.NetworkInterfaceType != NetworkInterfaceType.Loopback)
                .Select(network => network.NetworkInterfaceType is NetworkInterfaceType.Wwanpp or NetworkInterfaceType.Wwanpp2 ? CarrierNetwork : LocalNetwork);
            return kinds.DefaultIfEmpty(NotReachable).Max();
        }
        catch (NetworkInformationException)
        {
            return Unwatched;
        }
    }
}
