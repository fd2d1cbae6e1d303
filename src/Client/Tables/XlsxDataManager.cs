using Zvk.Client.Core.Managers;

namespace Zvk.Client.Tables;

/// <summary>Owner of the tables that C# code reads. A new manager loads them again.</summary>
public sealed class XlsxDataManager : SingletonBehaviour<XlsxDataManager>
{
    private XlsxData? _data;

    /// <summary>Null while no manager lives.</summary>
    public static XlsxData? Data => Instance?._data;

    public void Load() => _data = new();

    protected override void InitSingleton() => Load();
}
