using Zvk.Client.Core.Managers;

namespace Zvk.Client.Ui;

/// <summary>Loads and plays the puppets of characters.</summary>
public sealed class EmoteManager : SingletonBehaviour<EmoteManager>;
