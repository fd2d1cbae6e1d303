using Zvk.Client.Core.Managers;
namespace Zvk.Client.Core.Tasks;

/// <summary>The component that all tasks run on.</summary>
public sealed class TaskManager : SingletonBehaviour<TaskManager>;
