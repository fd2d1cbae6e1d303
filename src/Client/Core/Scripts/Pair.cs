/*
 * Holds two replaceable values; pairs compare by reference, not by content.
 */
namespace Zvk.Client.Core.Scripts;

public sealed class Pair<T1, T2>
{
    /// <summary>
    /// Both stay at their defaults: an int is 0, not null.
    /// </summary>
    public Pair() { }

    public Pair(T1 first, T2 second)
    {
        First = first;
        Second = second;
    }

    public T1? First { get; set; }
    public T2? Second { get; set; }
}
