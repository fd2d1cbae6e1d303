namespace Zvk.Client.Ui.Room;

/// <summary>The kind of a box in a room. Those from Floor to Walldecor belong to the room's border.</summary>
public enum BoxTerm
{
    Normal,

    /// <summary>Other pieces can stand on top.</summary>
    Desk,
    OnDesk,
    Floor,
    Carpet,
    Wallpaper,
    Walldecor,

    /// <summary>Moves through the room, and may stand inside other boxes.</summary>
    Dynamic,
}
