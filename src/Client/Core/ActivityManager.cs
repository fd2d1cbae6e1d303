namespace Zvk.Client.Core;

/// <summary>What the activities' scripts hang on.</summary>
public sealed class ActivityManager : SingletonBehaviour<ActivityManager>;
