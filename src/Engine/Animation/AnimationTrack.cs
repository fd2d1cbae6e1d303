using System.Numerics;
using System.Runtime.CompilerServices;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Engine.Animation;

/// <summary>
/// One member over time: of an object ("at", "turn", "rotation", "scale", "active") or of a component ("SpriteRenderer.Color").
/// It has up to four parts with a curve each; parts without one stay as they are.
/// </summary>
/// <param name="Path">From the animated object down; "." for itself.</param>
public sealed record AnimationTrack(string Path, string Member, params AnimationCurve?[] Parts)
{
    /// <summary>Sets all four parts, of which the member takes as many as it has.</summary>
    internal delegate void Setter(Vector4 value);

    internal float End => Parts.Max(static curve => curve is { Keys: [.., var last] } ? last.Time : 0);

    /// <summary>The value at a moment, over one that gives the parts without a curve.</summary>
    internal Vector4 Evaluate(float time, Vector4 value)
    {
        for (var i = 0; i < Parts.Length; i++)
        {
            if (Parts[i] is { } curve)
                value[i] = curve.Evaluate(time);
        }
        return value;
    }

    /// <summary>A value on the way from one to another. What turns goes the short way round.</summary>
    internal Vector4 Mix(Vector4 from, Vector4 to, float share)
    {
        if (Member == "turn")
            to = from + new Vector4(MathF.IEEERemainder(to.X - from.X, 360), MathF.IEEERemainder(to.Y - from.Y, 360), MathF.IEEERemainder(to.Z - from.Z, 360), 0);
        else if (Member == "rotation" && Vector4.Dot(from, to) < 0)
            to = -to;
        return Vector4.Lerp(from, to, share);
    }

    /// <summary>What it moves below this object, and the value there now; null when there is no such thing.</summary>
    internal (EngineObject Owner, Vector4 Now, Setter Set)? Find(SceneObject root)
    {
        if ((Path == "." ? root : root.Child(Path)) is not { } place)
            return null;
        var transform = place.Transform;
        switch (Member)
        {
            case "at":
                return (place, new(transform.LocalPosition, 0), value => transform.LocalPosition = value.AsVector3());
            case "turn":
                return (place, new(transform.LocalEuler, 0), value => transform.LocalEuler = value.AsVector3());
            case "rotation":
                return (place, transform.LocalRotation.AsVector4(), value => transform.LocalRotation = Quaternion.Normalize(value.AsQuaternion()));
            case "scale":
                return (place, new(transform.LocalScale, 0), value => transform.LocalScale = value.AsVector3());
            case "active":
                return (place, new(place.Active ? 1 : 0), value => place.Active = value.X >= 0.5f);
        }
        var dot = Member.IndexOf('.');
        if (dot < 0 || ComponentTypes.Find(Member[..dot]) is not { } type || place.Get(type) is not { } component || Templates.Member.Find(component.GetType(), Member[(dot + 1)..]) is not { } member)
            return null;
        return member.Get(component) switch
        {
            float now => (component, new(now, 0, 0, 0), To<float>(component, member, static value => value.X)),
            int now => (component, new(now, 0, 0, 0), To<int>(component, member, static value => (int)MathF.Round(value.X))),
            bool now => (component, new(now ? 1 : 0), To<bool>(component, member, static value => value.X >= 0.5f)),
            Vector2 now => (component, new(now, 0, 0), To<Vector2>(component, member, static value => new(value.X, value.Y))),
            Vector3 now => (component, new(now, 0), To<Vector3>(component, member, static value => value.AsVector3())),
            Vector4 now => (component, now, To<Vector4>(component, member, static value => value)),
            Color now => (component, new(now.R, now.G, now.B, now.A), To<Color>(component, member, static value => new(value.X, value.Y, value.Z, value.W))),
            _ => null,
        };
    }

    /// <summary>Uses one box for all values, so that a playing clip allocates nothing.</summary>
    private static Setter To<T>(Component component, Member member, Func<Vector4, T> convert) where T : struct
    {
        object box = default(T);
        return value =>
        {
            Unsafe.Unbox<T>(box) = convert(value);
            member.Set(component, box);
        };
    }
}
