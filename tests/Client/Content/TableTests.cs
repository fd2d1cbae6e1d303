/*
 * Checks how tables are read from their files and searched by key. Tests write rows as bytes, a
 * length of four bytes before each row, and Open then makes new managers that read them. Duplicate
 * keys and damaged bytes are part of the content on purpose, and the checks show which rows
 * remain.
 */
using Google.Protobuf;
using Zvk.Client.Content;
using Zvk.Client.Tables;
using Zvk.Schema;

namespace Zvk.Tests.Client.Content;

public sealed class TableTests : ContentTest
{
    [Fact]
    public void Rows_of_a_table_are_found_by_all_their_keys_and_the_first_of_equal_ones_counts()
    {
        Add("Data/Xlsx/ActorCombo", Rows.Pack<ActorCombo>(
            new() { ActorId = 12, CardCount = 2, SCount = 0, CostMp = 1 },
            new() { ActorId = 12, CardCount = 0, SCount = 2, CostMp = 2 },
            new() { ActorId = 12, CardCount = 2, SCount = 0, CostMp = 3 }));
        var combos = Open().ActorCombo;

        Assert.Equal([1, 2, 3], combos.Select(row => row.CostMp));
        Assert.Equal((1, 2), (combos.Get(12, 2, 0)!.CostMp, combos.Get(12, 0, 2)!.CostMp));
        Assert.Null(combos.Get(2, 12, 0));
        // An index past the end gives null, while a negative one throws.
        Assert.Null(combos[3]);
        Assert.Throws<ArgumentOutOfRangeException>(() => combos[-1]);
        // The third row repeats the key 12,2,0. It stays in the list, but is logged and not found
        // by Get.
        Assert.EndsWith("策划们看这里，[ActorCombo] 表里面有错误的key12,2,0", Assert.Single(Logged));
    }

    [Fact]
    public void A_damaged_table_fails_once_and_keeps_the_rows_before_the_damage()
    {
        var rows = Rows.Pack<ActorConfig>(new() { Id = 1 }, new() { Id = 2 });
        // Two bytes are too few for the length of another row, so reading ends with an error after
        // two good rows.
        Add("Data/Xlsx/ActorConfig", [.. rows, 1, 2]);
        Add("Data/Xlsx/BuffData", [0xFF, 0xFF, 0xFF, 0xFF]);
        Add("Data/Xlsx/Sort", [100, 0, 0, 0, .. new Sort { Id = 7 }.ToByteArray()]); // cut between two fields
        var data = Open();
        Assert.Throws<EndOfStreamException>(() => data.ActorConfig);
        Assert.Equal(2, data.ActorConfig.Count);
        Assert.Throws<InvalidDataException>(data.LoadAll);
        Assert.NotNull(data.Sort.Get(7));
        // Tables that failed before are not read again, so this call passes.
        data.LoadAll();

        File.Delete(FileOf("Data/Xlsx/ActorLink"));
        Assert.Empty(Open().ActorLink.Data);
        Assert.Contains("Data/Xlsx/ActorLink", Assert.Single(Logged));
    }

    [Fact]
    public void Keys_of_a_table_are_compared_by_value_and_not_by_their_hash()
    {
        XlsxKey<int, int> ab = new(1, 2), ba = new(2, 1);
        Assert.NotEqual(ab, ba);
        // Swapped parts share a hash, so a lookup must compare the parts too.
        Assert.Equal(ab.GetHashCode(), ba.GetHashCode());
        Assert.False(new XlsxKey<int>(5).Equals((object)new XlsxKey<uint>(5)));
        Assert.Equal("-1,0,3", new XlsxKey<int, int, int>(-1, 0, 3).ToString());
    }

    private XlsxData Open()
    {
        XlsxDataManager.Instance?.Owner.DestroyNow();
        ResourceManager.Instance?.Owner.DestroyNow();
        // Comes first, as the tables are loaded through it.
        Make<ResourceManager>();
        Make<XlsxDataManager>();
        return XlsxDataManager.Data!;
    }
}
