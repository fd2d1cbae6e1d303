using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Editors;

/// <summary>Shows the current sky of the scene in the inspector, as a member of this component.</summary>
public sealed class EditSceneEnvironment : Component
{
    public Material? skyMaterial;

    public void CopySkybox() => skyMaterial = Surroundings.Current?.Sky.Alive();

    protected override void OnCreated() => CopySkybox();

    protected override void OnFrame()
    {
        if (Surroundings.Current?.Sky.Alive()?.Name != skyMaterial?.Name)
            CopySkybox();
    }
}
