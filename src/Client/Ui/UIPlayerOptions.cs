using Zvk.Client.Core.Data;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Client.Ui;

/// <summary>What a window offers to do with another player: add as friend, write to, report …</summary>
public sealed class UIPlayerOptions : Component
{
    private const string Path = "PlayerOptions";

    public PlayerOption Options = PlayerOption.Friend;

    /// <summary>
    /// Publishes the options in the data table, shifted by one bit: the first one, to add a friend, is offered everywhere.
    /// </summary>
    public void UpdateOptions()
    {
        if (DataBindingManager.Instance is { } data)
            data.SetData(Path, (int)Options >> 1);
    }

    public static bool HasOption(int option) => DataBindingManager.Instance is { } data && (DataBinding.ToNumber(data.GetData(Path)) & option) != 0;

    protected override void OnEnabled() => UpdateOptions();
}
