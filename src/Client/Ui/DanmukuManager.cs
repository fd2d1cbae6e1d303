using Zvk.Client.Core.Managers;

namespace Zvk.Client.Ui;

/// <summary>Lets comments fly across the screen.</summary>
public sealed class DanmukuManager : SingletonBehaviour<DanmukuManager>
{
    public void StopDanmuRoutine() { }
}
