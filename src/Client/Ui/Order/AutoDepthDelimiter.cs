using Zvk.Engine.Objects;

namespace Zvk.Client.Ui.Order;

/// <summary>
/// On the items of a list: all of them get the same depths, so that fifty items are drawn in as few batches as one.
/// </summary>
public sealed class AutoDepthDelimiter : Component
{
    public enum Mode
    {
        Delimit,

        /// <summary>What lies here keeps the depths of its template.</summary>
        Ignore,
    }

    public Mode m_mode;
}
