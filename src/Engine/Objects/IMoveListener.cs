namespace Zvk.Engine.Objects;

/// <summary>Who has worked something out from a transform. An interface, since a delegate for each would be garbage at every switch.</summary>
internal interface IMoveListener
{
    /// <summary>The world pose changed for the first time since it was read, or the layer did.</summary>
    void Moved();
}
