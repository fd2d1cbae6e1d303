namespace Zvk.Client.Core.Managers;

/// <summary>The object that scripts of activities are attached to.</summary>
public sealed class ActivityManager : SingletonBehaviour<ActivityManager>;
