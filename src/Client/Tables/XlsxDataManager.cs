using Zvk.Client.Core;

namespace Zvk.Client.Tables;

/// <summary>Owner of the configuration tables that the program itself reads.</summary>
public sealed class XlsxDataManager : SingletonBehaviour<XlsxDataManager>
{
    private XlsxData? _data;

    /// <summary>Null while no manager lives.</summary>
    public static XlsxData? Data => Instance?._data;

    protected override void InitSingleton() => _data = new();
}
