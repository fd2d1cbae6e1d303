/*
 * Checks the order in which Pool hands out returned items, when it makes new ones, and that
 * lending from a filled pool allocates nothing.
 */
namespace Zvk.Tests.Engine.Objects;

public class PoolTests
{
    /// <summary>
    /// Items go back as c, a, b. LongestIdle hands them out in that order, FirstMade in the order
    /// in which they were made. With all three lent again, the fourth Take has to make "d", and
    /// Count includes lent items.
    /// </summary>
    [Theory]
    [InlineData(PoolOrder.LongestIdle, "c a b")]
    [InlineData(PoolOrder.FirstMade, "a b c")]
    public void A_pool_hands_out_what_was_returned_in_the_chosen_order(PoolOrder order, string expected)
    {
        var names = new Queue<string>(["a", "b", "c", "d"]);
        var pool = new Pool<string>(names.Dequeue, order);
        var (a, b, c) = (pool.Take(), pool.Take(), pool.Take());
        pool.Give(c);
        pool.Give(a);
        pool.Give(b);
        Assert.Equal(expected, $"{pool.Take()} {pool.Take()} {pool.Take()}");
        Assert.Equal("d", pool.Take());
        Assert.Equal(4, pool.Count);
    }

    [Fact]
    public void A_warm_pool_makes_no_garbage()
    {
        var pool = new Pool<object>(static () => new object());
        pool.Fill(10);
        // One round before measuring keeps the costs of a first call out of the count, which
        // covers this thread only.
        pool.Give(pool.Take());
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < 1000; i++)
            pool.Give(pool.Take());
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());
    }
}
