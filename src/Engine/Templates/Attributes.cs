namespace Zvk.Engine.Templates;

/// <summary>
/// A plain data class whose instances belong to one component: templates fill its members, copies get their own.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class OwnedDataAttribute : Attribute;

/// <summary>A public member that tells the state of the moment: neither templates nor copies set it.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class MomentaryAttribute : Attribute;
