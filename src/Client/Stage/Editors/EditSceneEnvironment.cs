using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Editors;

/// <summary>Keeps the sky that the scene shows now, for whoever looks at this object.</summary>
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
