/*
 * Lets one or several fields serve together as the key in a table's index. Equality comes from the
 * record structs, which compare all fields in order; only hashing and text are written by hand.
 * XlsxTable finds rows by hash and equality, and puts the text into its warning about a repeated
 * key.
 */
namespace Zvk.Client.Tables;

// The key of a table's row: one type for each number of key fields, in their order. Hashes are the exclusive or of the fields' own.

public readonly record struct XlsxKey<KeyType1>(KeyType1 Key1)
    where KeyType1 : notnull
{
    public override int GetHashCode() => Key1.GetHashCode();
    public override string ToString() => $"{Key1}";
}

public readonly record struct XlsxKey<KeyType1, KeyType2>(KeyType1 Key1, KeyType2 Key2)
    where KeyType1 : notnull where KeyType2 : notnull
{
    /// <summary>
    /// The order of the fields doesn't count here: the ints (1, 2) and (2, 1) both give 3. They
    /// remain different keys, since equality compares field by field.
    /// </summary>
    public override int GetHashCode() => Key1.GetHashCode() ^ Key2.GetHashCode();
    /// <summary>
    /// Gives "7,1", where a record would by default print its type and property names.
    /// </summary>
    public override string ToString() => $"{Key1},{Key2}";
}

public readonly record struct XlsxKey<KeyType1, KeyType2, KeyType3>(KeyType1 Key1, KeyType2 Key2, KeyType3 Key3)
    where KeyType1 : notnull where KeyType2 : notnull where KeyType3 : notnull
{
    /// <summary>
    /// Equal fields cancel each other out: the ints (5, 5, 9) give 9, as (0, 0, 9) does.
    /// </summary>
    public override int GetHashCode() => Key1.GetHashCode() ^ Key2.GetHashCode() ^ Key3.GetHashCode();
    public override string ToString() => $"{Key1},{Key2},{Key3}";
}

public readonly record struct XlsxKey<KeyType1, KeyType2, KeyType3, KeyType4>(KeyType1 Key1, KeyType2 Key2, KeyType3 Key3, KeyType4 Key4)
    where KeyType1 : notnull where KeyType2 : notnull where KeyType3 : notnull where KeyType4 : notnull
{
    public override int GetHashCode() => Key1.GetHashCode() ^ Key2.GetHashCode() ^ Key3.GetHashCode() ^ Key4.GetHashCode();
    public override string ToString() => $"{Key1},{Key2},{Key3},{Key4}";
}

public readonly record struct XlsxKey<KeyType1, KeyType2, KeyType3, KeyType4, KeyType5>(
    KeyType1 Key1, KeyType2 Key2, KeyType3 Key3, KeyType4 Key4, KeyType5 Key5)
    where KeyType1 : notnull where KeyType2 : notnull where KeyType3 : notnull where KeyType4 : notnull where KeyType5 : notnull
{
    public override int GetHashCode() => Key1.GetHashCode() ^ Key2.GetHashCode() ^ Key3.GetHashCode() ^ Key4.GetHashCode() ^ Key5.GetHashCode();
    public override string ToString() => $"{Key1},{Key2},{Key3},{Key4},{Key5}";
}

public readonly record struct XlsxKey<KeyType1, KeyType2, KeyType3, KeyType4, KeyType5, KeyType6>(
    KeyType1 Key1, KeyType2 Key2, KeyType3 Key3, KeyType4 Key4, KeyType5 Key5, KeyType6 Key6)
    where KeyType1 : notnull where KeyType2 : notnull where KeyType3 : notnull where KeyType4 : notnull where KeyType5 : notnull where KeyType6 : notnull
{
    /// <summary>
    /// Leaving a field out would only cause more collisions, but equal keys must give equal hashes.
    /// </summary>
    public override int GetHashCode() =>
        Key1.GetHashCode() ^ Key2.GetHashCode() ^ Key3.GetHashCode() ^ Key4.GetHashCode() ^ Key5.GetHashCode() ^ Key6.GetHashCode();

    public override string ToString() => $"{Key1},{Key2},{Key3},{Key4},{Key5},{Key6}";
}
