/*
 * Draws one row per part: a box with the current palette number and a button that advances it.
 * InitEditPalette chooses the figure; until it has one, DrawPanel, registered from start to
 * destruction, draws nothing.
 */
using System.Globalization;
using Zvk.Client.Combat;
using Zvk.Client.Stage.Figures;
using Zvk.Engine.Objects;
using Zvk.Engine.Panels;

namespace Zvk.Client.Stage.Editors;

/// <summary>Switches through the palettes of a figure, with a button for each part that has them.</summary>
public sealed class EditActorPalette : Component
{
    private static readonly AvatarPart2D[] _parts = [.. Enum.GetValues<AvatarPart2D>().Where(static part => part is not (AvatarPart2D.MIN or AvatarPart2D.MAX))];

    private readonly int[] _rows = new int[_parts.Length];
    private ActorAvatarPalette2D? _avatar;

    /// <param name="index">0 when there is no figure to edit.</param>
    public void InitEditPalette(ActorAvatarPalette2D avatar, int index, bool reset)
    {
        _avatar = index == 0 ? null : avatar;
        // Without a reset the numbers chosen so far stay, even for another figure, and the next
        // click counts on from them.
        if (!reset)
            return;
        Array.Clear(_rows);
        // Passes a copy, so later clicks, which change _rows in place, can't alter the list handed
        // over.
        avatar.BuildFromList([.. _rows]);
    }

    protected override void OnStart() => Panels.Show(DrawPanel);

    protected override void OnDestroyed() => Panels.Hide(DrawPanel);

    private void DrawPanel()
    {
        if (_avatar is null)
            return;
        foreach (var part in _parts)
        {
            // The part's value is also its index in _rows; part 2 is drawn at height 24.
            var (number, height) = ((int)part, 8 * (int)part + 8);
            Gui.Box(13, height, 3, 6, _rows[number].ToString(CultureInfo.InvariantCulture));
            if (!Gui.Button(17, height, 9, 6, part.ToString()))
                continue;
            // After MAX_PALETTE_NUM - 1 comes 0 again.
            _rows[number] = (_rows[number] + 1) % GameDefine.MAX_PALETTE_NUM;
            _avatar.ChangePart(number, _rows[number], true);
        }
    }
}
