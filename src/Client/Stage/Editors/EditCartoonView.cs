/*
 * Watches the chosen cartoon and, when the choice changes, destroys the previous copy, then
 * clones, activates and plays the new one and hands it to the cartoon manager.
 */
using Zvk.Client.Core.Objects;
using Zvk.Client.Ui.Cartoons;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Client.Stage.Editors;

/// <summary>Plays one cartoon without the game around it. When another one is chosen, that one starts at once.</summary>
public sealed class EditCartoonView : Component
{
    public CartoonProcess? m_ViewCartoon;

    private CartoonProcess? _chosen;
    private CartoonProcess? _shown;

    protected override void OnFrame()
    {
        // Compares with the source, not with the copy. A deleted choice reads as null, so its copy
        // is removed too and nothing new starts.
        if (m_ViewCartoon.Alive() == _chosen)
            return;
        _chosen = m_ViewCartoon.Alive();
        _shown.Alive()?.Owner.Destroy();
        if (_chosen is null)
            return;
        Get<Camera>()?.Enabled = false;
        var copy = _chosen.Owner.Clone();
        copy.Active = true;
        GameUtility.InitLocalPosition(copy.Transform, UIBaseProcess.Instance?.Transform);
        _shown = copy.Get<CartoonProcess>()!;
        _shown.Play(true);
        CartoonManager.Instance?.DevelopSet(_shown);
    }
}
