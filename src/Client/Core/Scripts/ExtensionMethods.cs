using System.Collections;
using Zvk.Engine.Animation;
using Zvk.Engine.Objects;

namespace Zvk.Client.Core.Scripts;

/// <summary>Operations that scripts call as methods of other classes.</summary>
public static class ExtensionMethods
{
    public static bool TryGetValue(this Hashtable hashtable, object key, out object? value)
    {
        value = hashtable[key];
        return hashtable.ContainsKey(key);
    }

    public static ClipState? GetState(this ClipAnimation? animation, string name) => animation?[name];

    /// <summary>Scripts may hold an object longer than it lives: this tells.</summary>
    public static bool IsNull(this EngineObject? o) => !o.IsAlive();
}
