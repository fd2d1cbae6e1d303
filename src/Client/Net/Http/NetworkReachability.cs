using System.Net.NetworkInformation;

namespace Zvk.Client.Net.Http;

/// <summary>
/// How this machine is connected to a network. This is only determined when its addresses change, so reading it in every frame costs
/// nothing.
/// </summary>
public static class NetworkReachability
{
    public const int NotReachable = 0;
    public const int CarrierNetwork = 1;
    public const int LocalNetwork = 2;

    /// <summary>The value on systems that don't tell programs about the network, but may well let them use it.</summary>
    private const int Unknown = LocalNetwork;

    private static volatile int _kind;

    /// <summary>A value that is set applies until the addresses change again.</summary>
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
            _kind = Unknown;
        }
    }

    /// <summary>Also called on a thread of the system, where an exception would end the program.</summary>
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
            return Unknown;
        }
    }
}
