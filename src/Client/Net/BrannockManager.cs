using Zvk.Client.Core;

namespace Zvk.Client.Net;

/// <summary>Owner of the requests to the game's servers and of the persistent connections.</summary>
public sealed class BrannockManager : SingletonBehaviour<BrannockManager>;
