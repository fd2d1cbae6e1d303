using System.Collections;
using Zvk.Engine.Animation;
using Zvk.Engine.Objects;

namespace Zvk.Client.Core.Scripts;

/// <summary>Methods that scripts can call on objects of other classes.</summary>
public static class ExtensionMethods
{
    public static bool TryGetValue(this Hashtable hashtable, object key, out object? value)
    {
        value = hashtable[key];
        return hashtable.ContainsKey(key);
    }

    public static ClipState? GetState(this ClipAnimation? animation, string name) => animation?[name];

    /// <summary>Whether the object is null or was destroyed, since scripts may hold it longer than it lives.</summary>
    public static bool IsNull(this EngineObject? o) => !o.IsAlive();
}
