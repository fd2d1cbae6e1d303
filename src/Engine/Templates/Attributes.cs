namespace Zvk.Engine.Templates;

/// <summary>
/// Marks a data class whose instances belong to one component: templates can fill in its members, and copied components get copies of it.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class OwnedDataAttribute : Attribute;

/// <summary>Marks a public member that only describes the present state: templates can't set it, and copies don't take it over.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class MomentaryAttribute : Attribute;
