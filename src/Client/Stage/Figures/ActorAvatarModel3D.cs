namespace Zvk.Client.Stage.Figures;

/// <summary>Models have one look.</summary>
public sealed class ActorAvatarModel3D : ActorAvatarBase;
