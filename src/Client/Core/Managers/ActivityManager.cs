namespace Zvk.Client.Core.Managers;

/// <summary>What the activities' scripts hang on.</summary>
public sealed class ActivityManager : SingletonBehaviour<ActivityManager>;
