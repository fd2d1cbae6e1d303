using Zvk.Client.Core;

namespace Zvk.Client.Ui;

/// <summary>Plays cartoons over the scene.</summary>
public sealed class CartoonManager : SingletonBehaviour<CartoonManager>;
