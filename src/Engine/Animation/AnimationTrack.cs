using System.Numerics;
using System.Runtime.CompilerServices;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Engine.Animation;

/// <summary>
/// Animates one member of an object ("at", "turn", "rotation", "scale", "active") or of a component ("SpriteRenderer.Color").
/// The member has up to four parts, such as x, y and z, with a curve each; parts without a curve keep their value.
/// </summary>
/// <param name="Path">The path to the object, from the one that plays the clip; "." for that one itself.</param>
public sealed record AnimationTrack(string Path, string Member, params AnimationCurve?[] Parts)
{
    /// <summary>Sets the member from four parts, of which it uses as many as it has.</summary>
    internal delegate void Setter(Vector4 value);

    internal float End => Parts.Max(static curve => curve is { Keys: [.., var last] } ? last.Time : 0);

    /// <summary>The member's value at a time in the clip. Parts without a curve are taken from <paramref name="value"/>.</summary>
    internal Vector4 Evaluate(float time, Vector4 value)
    {
        for (var i = 0; i < Parts.Length; i++)
        {
            if (Parts[i] is { } curve)
                value[i] = curve.Evaluate(time);
        }
        return value;
    }

    /// <summary>Interpolates between two values of the member. Rotations take the shorter way.</summary>
    internal Vector4 Mix(Vector4 from, Vector4 to, float share)
    {
        if (Member == "turn")
            to = from + new Vector4(MathF.IEEERemainder(to.X - from.X, 360), MathF.IEEERemainder(to.Y - from.Y, 360), MathF.IEEERemainder(to.Z - from.Z, 360), 0);
        else if (Member == "rotation" && Vector4.Dot(from, to) < 0)
            to = -to;
        return Vector4.Lerp(from, to, share);
    }

    /// <summary>Finds the object or component to animate, the member's current value, and how to set it; null when there is none.</summary>
    internal (EngineObject Owner, Vector4 Current, Setter Set)? Find(SceneObject root)
    {
        if ((Path == "." ? root : root.Child(Path)) is not { } target)
            return null;
        var transform = target.Transform;
        switch (Member)
        {
            case "at":
                return (target, new(transform.LocalPosition, 0), value => transform.LocalPosition = value.AsVector3());
            case "turn":
                return (target, new(transform.LocalEuler, 0), value => transform.LocalEuler = value.AsVector3());
            case "rotation":
                return (target, transform.LocalRotation.AsVector4(), value => transform.LocalRotation = Quaternion.Normalize(value.AsQuaternion()));
            case "scale":
                return (target, new(transform.LocalScale, 0), value => transform.LocalScale = value.AsVector3());
            case "active":
                return (target, new(target.Active ? 1 : 0), value => target.Active = value.X >= 0.5f);
        }
        var dot = Member.IndexOf('.');
        if (dot < 0 || ComponentTypes.Find(Member[..dot]) is not { } type || target.Get(type) is not { } component || Templates.Member.Find(component.GetType(), Member[(dot + 1)..]) is not { } member)
            return null;
        return member.Get(component) switch
        {
            float current => (component, new(current, 0, 0, 0), MakeSetter<float>(component, member, static value => value.X)),
            int current => (component, new(current, 0, 0, 0), MakeSetter<int>(component, member, static value => (int)MathF.Round(value.X))),
            bool current => (component, new(current ? 1 : 0), MakeSetter<bool>(component, member, static value => value.X >= 0.5f)),
            Vector2 current => (component, new(current, 0, 0), MakeSetter<Vector2>(component, member, static value => new(value.X, value.Y))),
            Vector3 current => (component, new(current, 0), MakeSetter<Vector3>(component, member, static value => value.AsVector3())),
            Vector4 current => (component, current, MakeSetter<Vector4>(component, member, static value => value)),
            Color current => (component, new(current.R, current.G, current.B, current.A), MakeSetter<Color>(component, member, static value => new(value.X, value.Y, value.Z, value.W))),
            _ => null,
        };
    }

    /// <summary>Makes a setter that uses one boxed value again and again, so that a playing clip allocates nothing.</summary>
    private static Setter MakeSetter<T>(Component component, Member member, Func<Vector4, T> convert) where T : struct
    {
        object box = default(T);
        return value =>
        {
            Unsafe.Unbox<T>(box) = convert(value);
            member.Set(component, box);
        };
    }
}
