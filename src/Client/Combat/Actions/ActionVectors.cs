using System.Numerics;
using Google.Protobuf;
using Zvk.Schema;

namespace Zvk.Client.Combat.Actions;

/// <summary>Converts vectors of action records to those of the engine and back. The unit stays the same; null becomes zero.</summary>
public static class ActionVectors
{
    /// <summary>Action-logic files hold most lengths, speeds and accelerations in hundredths of a unit.</summary>
    internal const float PerUnit = 100;

    public static Vector2 ToVector2(this Vector2Proto? vector) => vector is null ? default : new(vector.X, vector.Y);

    public static Vector3 ToVector3(this Vector3Proto? vector) => vector is null ? default : new(vector.X, vector.Y, vector.Z);

    public static void FromVector3(this Vector3Proto vector, Vector3 value) => (vector.X, vector.Y, vector.Z) = (value.X, value.Y, value.Z);

    /// <summary>Serialises any record, for scripts.</summary>
    public static byte[] ByteString(this IMessage record) => record.ToByteArray();
}
