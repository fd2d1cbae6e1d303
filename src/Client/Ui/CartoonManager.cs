using Zvk.Client.Core.Managers;

namespace Zvk.Client.Ui;

/// <summary>Plays cartoons over the scene.</summary>
public sealed class CartoonManager : SingletonBehaviour<CartoonManager>;
