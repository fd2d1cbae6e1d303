namespace Zvk.Client.Ui.Room;

/// <summary>What a box in a room is. From the floor to the walls' decoration they belong to the room's border.</summary>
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

    /// <summary>The piece moves, and may stand inside others.</summary>
    Dynamic,
}
