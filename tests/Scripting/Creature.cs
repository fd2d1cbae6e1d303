/*
 * Offers scripts one example of many kinds of member: constants, fields, properties, an indexer,
 * an event, overloads, an enumeration and an extension method. The tests in ClassAccessTests and
 * ForesightTests expect these exact names, defaults and messages, so a change here usually needs
 * one there.
 */
using System.Numerics;

namespace Zvk.Tests.Scripting;

/// <summary>A class for the scripts of these tests.</summary>
public class Creature(string name)
{
    public const int MostLegs = 8;
    public static int Born;

    public Vector3 Position;
    public string? Nickname;
    private readonly Dictionary<string, int> _ages = new() { ["egg"] = 1 };

    public event Action<string>? Called;

    /// <summary>
    /// Wild is 5 and not 1, so a mix-up of value and position would show.
    /// </summary>
    public enum Mood { Calm, Wild = 5 }

    public static Creature? Instance { get; set; }

    public string Name { get; } = name;
    public float Speed { get; set; } = 1.5f;
    public long Id { get; set; } = 9_007_199_254_740_993;
    public Mood Feeling { get; set; }
    public bool IsDestroyed { get; set; }
    public object? Anything { get; set; }
    public Action? Step { get; set; }

    /// <summary>
    /// Throws KeyNotFoundException for any name but "egg".
    /// </summary>
    public int this[string stage] => _ages[stage];

    public float Run(float distance, int times = 2) => distance * times;

    /// <summary>
    /// The overloads differ only in the type of their argument, and each result names the one that
    /// was chosen.
    /// </summary>
    public string Take(int number) => $"int {number}";

    public string Take(string text) => $"text {text}";

    public string Take(List<string> texts) => $"texts {string.Join('+', texts)}";

    public string Take(Action<string> callback) => "callback";

    public bool TryFind(string name, out int age) => _ages.TryGetValue(name, out age);

    public int Count(params int[] numbers) => numbers.Length;

    /// <summary>
    /// Gives null if the name differs or this object is no T.
    /// </summary>
    public T? Find<T>(string name) where T : class => name == Name ? this as T : null;

    public void Call(string text) => Called?.Invoke(text);

    public void Fail() => throw new InvalidOperationException("too wild");

    public object?[] Items() => [1, "two", null];

    /// <summary>Takes a type that is closed to scripts, though they could write its value as a number.</summary>
    public static bool Open(FileMode mode) => mode == FileMode.Open;
}

public static class CreatureOperations
{
    /// <summary>
    /// Null counts as destroyed too.
    /// </summary>
    public static bool IsNull(this object? creature) => creature is null or Creature { IsDestroyed: true };
}
