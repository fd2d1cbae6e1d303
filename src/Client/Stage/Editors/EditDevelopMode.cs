using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Editors;

/// <summary>Marks a scene as a developer's editor: its cameras draw straight to the window, and no windows of the game open.</summary>
public sealed class EditDevelopMode : Component;
