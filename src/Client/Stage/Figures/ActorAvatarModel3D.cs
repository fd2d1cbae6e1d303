namespace Zvk.Client.Stage.Figures;

/// <summary>Models have only one look, so there is nothing to choose.</summary>
public sealed class ActorAvatarModel3D : ActorAvatarBase;
