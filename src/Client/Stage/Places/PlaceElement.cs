using System.Globalization;
using System.Numerics;
using System.Text;
using System.Xml;
using System.Xml.Linq;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Places;

/// <summary>
/// An element of a stage or scene file, for the game and the packer alike. <see cref="Child"/> and <see cref="Value"/> throw a
/// <see cref="PlaceFileException"/> when something is missing or malformed; <see cref="Loose"/> then returns 0 or false.
/// </summary>
public readonly struct PlaceElement(XElement element, PlaceCheck? check = null)
{
    public XElement Source => element;

    public int Line => ((IXmlLineInfo)element).LineNumber;

    /// <summary>Reads a file. It can come from anywhere, so it may neither refer to other files nor define entities.</summary>
    /// <exception cref="PlaceFileException">The bytes are no XML.</exception>
    public static XDocument Parse(byte[] data)
    {
        try
        {
            using var reader = XmlReader.Create(new MemoryStream(data), new() { DtdProcessing = DtdProcessing.Prohibit, XmlResolver = null });
            return XDocument.Load(reader, LoadOptions.SetLineInfo);
        }
        catch (XmlException error)
        {
            throw new PlaceFileException(error.LineNumber, error.Message);
        }
    }

    /// <summary>The main element of a file, right below "Root".</summary>
    public static PlaceElement Open(XDocument document, string name, PlaceCheck? check = null) =>
        document.Element("Root") is { } root ? new PlaceElement(root, check).Child(name) : throw new PlaceFileException(1, "there is no Root");

    public PlaceElement Child(string name)
    {
        var child = element.Element(name) ?? throw Wrong($"has no {name}");
        check?.Note(child);
        return new(child, check);
    }

    public IEnumerable<PlaceElement> Children(string name)
    {
        foreach (var child in element.Elements(name))
        {
            check?.Note(child);
            yield return new(child, check);
        }
    }

    /// <summary>The value of an attribute; empty when it is missing.</summary>
    public string Text(string name)
    {
        var attribute = element.Attribute(name);
        check?.Note(attribute);
        return attribute?.Value ?? "";
    }

    public T Value<T>(string name) where T : struct
    {
        var text = Text(name);
        return TryParse<T>(text, out var value) ? value : throw Wrong(text == "" ? $"has no {name}" : $"{name} is \"{text}\"");
    }

    public T Loose<T>(string name) where T : struct
    {
        var text = Text(name);
        if (!TryParse<T>(text, out var value) && text != "")
            check?.Note(Wrong($"{name} is \"{text}\""));
        return value;
    }

    public Vector3 Vector() => Vector("X", "Y", "Z");

    public Vector3 Vector(string x, string y, string z) => new(Value<float>(x), Value<float>(y), Value<float>(z));

    /// <summary>Red, green and blue from 0 to 255.</summary>
    public Color Color(string red, string green, string blue) =>
        new(Value<int>(red) / 255f, Value<int>(green) / 255f, Value<int>(blue) / 255f);

    /// <summary>Makes a new file, and returns its main element, which is empty.</summary>
    public static PlaceElement New(string name)
    {
        var main = new XElement(name);
        _ = new XDocument(new XElement("Root", main));
        return new(main);
    }

    /// <summary>Writes a file so that people can read it: one line for each element.</summary>
    public static byte[] Write(XDocument document) => Encoding.UTF8.GetBytes(
        $"""<?xml version="1.0" encoding="UTF-8"?>{'\n'}{document.ToString().ReplaceLineEndings("\n").Replace(" />", "/>")}{'\n'}""");

    /// <summary>Adds an element behind all others.</summary>
    public PlaceElement Add(string name)
    {
        var child = new XElement(name);
        element.Add(child);
        return new(child);
    }

    /// <summary>Writes what <see cref="Value"/> reads.</summary>
    public PlaceElement Put(string name, object value)
    {
        element.SetAttributeValue(name, value is float number ? number.ToString("G7", CultureInfo.InvariantCulture) : Convert.ToString(value, CultureInfo.InvariantCulture));
        return this;
    }

    public PlaceElement Put(string name, Vector2 value) => Put(name + "X", value.X).Put(name + "Y", value.Y);

    public PlaceElement Put(string name, Vector3 value) => Put(name, new Vector2(value.X, value.Y)).Put(name + "Z", value.Z);

    public PlaceElement Put(string name, Vector4 value) => Put(name, value.AsVector3()).Put(name + "W", value.W);

    /// <summary>Red, green and blue from 0 to 255.</summary>
    public PlaceElement Put(string name, Color color) => Put(name + "R", Cut(color.R * 255)).Put(name + "G", Cut(color.G * 255)).Put(name + "B", Cut(color.B * 255));

    /// <summary>
    /// Cuts off the decimals. Numbers that were whole in a file stay the same after loading and saving, though they may be a little smaller
    /// by then.
    /// </summary>
    public static int Cut(float value) => (int)(value + (double)MathF.CopySign(0.01f, value));

    public PlaceFileException Wrong(string reason) => new(Line, $"{element.Name.LocalName} {reason}");

    private static bool TryParse<T>(string text, out T value) where T : struct
    {
        object? parsed = null;
        if (typeof(T) == typeof(int))
            parsed = int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number) ? number : null;
        else if (typeof(T) == typeof(float))
            parsed = float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number) && float.IsFinite(number) ? number : null;
        else if (typeof(T) == typeof(bool))
            parsed = bool.TryParse(text, out var yes) ? yes : null;
        else if (typeof(T).IsEnum)
            parsed = text != "" && char.IsAsciiLetter(text[0]) && Enum.TryParse<T>(text, out var named) ? named : null;
        value = parsed is T known ? known : default;
        return parsed is not null;
    }
}
