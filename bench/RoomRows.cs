/*
 * Times the room's sorting of 100 boxes against a plain loop over all their pairs. The row builds
 * a room and fills it through AddToRoot, then copies what the loop needs from the room's own list,
 * so that both work on the same boxes.
 */
using System.Numerics;
using Zvk.Client.Ui.Room;
using Zvk.Engine.Objects;

namespace Zvk.Bench;

/// <summary>Sorts furniture in the order in which it is drawn. The game does so at every step of a drag.</summary>
public static class RoomRows
{
    private const int Side = 10;

    public static readonly Row[] All =
    [
        new("room: sorting 100 boxes, against comparing their cells", 2, () =>
        {
            var room = new SceneObject("Room").Add<IsometricRoot>();
            room.Init(new(4 * Side, 4 * Side, 4));
            for (var i = 0; i < Side * Side; i++)
            {
                // Box 57 stands at (28, 20, 0) with size (2, 1, 2). No size exceeds the spacing of
                // 4, so boxes never overlap.
                var box = new SceneObject("Box", room.Owner).Add<IsometricBox>();
                (box.isoPosition, box.bound) = (new(i % Side * 4, i / Side * 4, 0), new(1 + i % 4, 1 + i % 3, 1 + i % 4));
                box.AddToRoot(room);
            }
            // The grids are worked out once, before the clock starts, so the bare way pays only
            // for comparing them.
            var cells = room.boxList.ConvertAll(static box => (box.isoPosition, box.bound, Floor: box.GetOcclusion(true), Shadows: box.GetShadows(true)));
            var result = Result.Compare(() => room.SortBox(room.borderList, room.boxList), () => Compare(cells));
            room.Owner.DestroyNow();
            return result;
        }),
    ];

    private static int Compare(List<(Vector3 Place, Vector3 Size, Vector2[] Floor, Vector2[] Shadows)> boxes)
    {
        var ordered = 0;
        for (var i = 0; i < boxes.Count; i++)
        {
            // Starts behind i, so each pair is met once: 100 * 99 / 2 = 4,950 pairs.
            for (var j = i + 1; j < boxes.Count; j++)
            {
                var (a, b) = (boxes[i], boxes[j]);
                if (IsometricTools.BoxOuter(a.Place, b.Place, a.Size, b.Size)
                    && (IsometricTools.GridsOverlapped(a.Shadows, b.Floor) || IsometricTools.GridsOverlapped(b.Shadows, a.Floor)))
                    ordered++;
            }
        }
        return ordered;
    }
}
