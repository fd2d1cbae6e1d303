using System.Globalization;
using System.Numerics;
using System.Reflection;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Templates;

/// <summary>Parses single values of templates: numbers, yes and no, names of enumerations, vectors ("1 2 3"), colours ("#F2913D").</summary>
public static class ValueText
{
    /// <summary>
    /// False when the text isn't a value of that type. Any type with a public static TryParse(string, out T) can be parsed too.
    /// </summary>
    public static bool TryParse(Type type, string text, out object? value)
    {
        value = null;
        type = Nullable.GetUnderlyingType(type) ?? type;
        if (type == typeof(string) || type == typeof(object))
            value = text;
        else if (type == typeof(bool))
            value = text switch { "yes" or "true" => true, "no" or "false" => false, _ => null };
        else if (type.IsEnum)
            value = ParseEnum(type, text);
        else if (type == typeof(float))
            value = Numbers(text) is [var number] ? number : null;
        else if (type == typeof(Vector2))
            value = Numbers(text) is [var x, var y] ? new Vector2(x, y) : null;
        else if (type == typeof(Vector3))
            value = Numbers(text) is [var x, var y, var z] ? new Vector3(x, y, z) : null;
        else if (type == typeof(Vector4))
            value = Numbers(text) is [var x, var y, var z, var w] ? new Vector4(x, y, z, w) : null;
        else if (type == typeof(Quaternion))
            value = Numbers(text) is [var x, var y, var z] ? Angles.FromEuler(x, y, z) : null;
        else if (type == typeof(Color))
            value = Color.TryParse(text, out var color) ? color : null;
        else if (type.IsPrimitive)
            value = ParseNumber(type, text);
        else if (type.GetMethod("TryParse", BindingFlags.Public | BindingFlags.Static, [typeof(string), type.MakeByRefType()]) is { } parse)
        {
            var arguments = new object?[] { text, null };
            value = (bool)parse.Invoke(null, arguments)! ? arguments[1] : null;
        }
        return value is not null;
    }

    /// <summary>What <see cref="TryParse"/> takes for a type, to complete the error "… is no …".</summary>
    internal static string Describe(Type type)
    {
        type = Nullable.GetUnderlyingType(type) ?? type;
        return type == typeof(bool) ? "choice: yes, no"
            : type.IsEnum ? $"{type.Name}: {string.Join(", ", Enum.GetNames(type))}"
            : type == typeof(Color) ? "colour such as #F2913D"
            : type == typeof(float) || type == typeof(double) ? "number such as 0.5"
            : type.IsPrimitive ? "whole number"
            : type == typeof(Vector2) ? "pair of numbers such as 1 2"
            : type == typeof(Vector3) || type == typeof(Quaternion) ? "group of three numbers such as 1 2 3"
            : type.Name;
    }

    /// <summary>All numbers of a text, separated by spaces or commas; null when there is anything else in it.</summary>
    internal static float[]? Numbers(string text)
    {
        var parts = text.Split([' ', ','], StringSplitOptions.RemoveEmptyEntries);
        var numbers = new float[parts.Length];
        for (var i = 0; i < parts.Length; i++)
        {
            if (!float.TryParse(parts[i], NumberStyles.Float, CultureInfo.InvariantCulture, out numbers[i]))
                return null;
        }
        return numbers;
    }

    private static object? ParseEnum(Type type, string text)
    {
        var names = text.Replace('|', ',');
        // Must begin with a letter: Enum.TryParse takes any number, even if no name has it.
        return text != "" && char.IsAsciiLetter(text[0]) && Enum.TryParse(type, names, ignoreCase: false, out var value) ? value : null;
    }

    private static object? ParseNumber(Type type, string text)
    {
        try
        {
            return Convert.ChangeType(text, type, CultureInfo.InvariantCulture);
        }
        catch (Exception error) when (error is FormatException or OverflowException)
        {
            return null;
        }
    }
}
