using Zvk.Engine.Objects;

namespace Zvk.Client.Ui.Order;

/// <summary>
/// Belongs on every item of a list: <see cref="UIDepthAdjust"/> then gives all items the same depths, so that fifty
/// are drawn in as few batches as one.
/// </summary>
public sealed class AutoDepthDelimiter : Component
{
    public enum Mode
    {
        Delimit,

        /// <summary>The widgets of this object and below it keep the depths of their template.</summary>
        Ignore,
    }

    public Mode m_mode;
}
