/*
 * Polls one component member and copies its value to another. UpdateTarget, run at start and in
 * each late frame, reads one PropertyReference and writes the other, in the order that direction
 * gives. Each reference finds its member by reflection and keeps it for later calls.
 */
using System.Reflection;
using Zvk.Engine.Platform;
using Zvk.Engine.Templates;

namespace Zvk.Widgets.Events;

/// <summary>A public field or property of a component, by its name.</summary>
[OwnedData]
public sealed class PropertyReference
{
    public Component? target;
    public string name = "";

    private MemberInfo? _member;

    internal object? Value
    {
        // Find runs before target is read, since it may replace target with another component of
        // the object.
        get => Find() switch
        {
            FieldInfo info => info.GetValue(target),
            PropertyInfo info => info.GetValue(target),
            _ => null,
        };
        set
        {
            switch (Find())
            {
                case FieldInfo info:
                    info.SetValue(target, ConvertTo(value, info.FieldType));
                    break;
                case PropertyInfo { CanWrite: true } info:
                    info.SetValue(target, ConvertTo(value, info.PropertyType));
                    break;
            }
        }
    }

    private MemberInfo? Find()
    {
        if (!target.IsAlive() || name == "")
            return null;
        // The cached member serves until the name differs or the target is not of the declaring
        // type.
        if (_member?.Name != name || !_member.DeclaringType!.IsInstanceOfType(target))
        {
            // A template can only name the object, and gets its first component here. The property may belong to another one.
            foreach (var component in target.Owner.Components.Prepend(target))
            {
                _member = (MemberInfo?)component.GetType().GetField(name) ?? component.GetType().GetProperty(name);
                if (_member is null)
                    continue;
                target = component;
                return _member;
            }
            Log.Error($"{target.GetType().Name} has no {name}", target);
            // With the name cleared, later calls return null early, so the error isn't logged
            // again each frame.
            name = "";
        }
        return _member;
    }

    /// <summary>
    /// Text "1.5" becomes the float 1.5 in any system culture; a value that already fits passes
    /// unchanged.
    /// </summary>
    private static object? ConvertTo(object? value, Type type) =>
        value is null || type.IsInstanceOfType(value) ? value : type == typeof(string) ? value.ToString() : Convert.ChangeType(value, type, System.Globalization.CultureInfo.InvariantCulture);
}

public enum BindingDirection
{
    SourceToTarget,
    TargetToSource,
}

/// <summary>Copies the value of one property to another whenever it has changed.</summary>
public sealed class PropertyBinding : Component
{
    public PropertyReference source = new();
    public PropertyReference target = new();
    public BindingDirection direction;

    private object? _last;

    public void UpdateTarget()
    {
        var (from, to) = direction == BindingDirection.SourceToTarget ? (source, target) : (target, source);
        var value = from.Value;
        // The comparison is with the last value copied, so a change made to the receiver by other
        // code stays until the read value changes.
        if (value is null || value.Equals(_last))
            return;
        // Stored before the write, so a setter that throws isn't called again with the same value.
        _last = value;
        to.Value = value;
    }

    protected override void OnStart() => UpdateTarget();

    protected override void OnLateFrame() => UpdateTarget();
}
