/*
 * Exercises the data table of DataBindingManager and the subscriptions that components make to its
 * paths. Tests write values through the manager or through a Reader, whose callbacks append what
 * they receive to Read, so both the order and the number of calls can be compared. Both ways lead
 * to the same table, and the manager has to exist for a component's calls to have an effect.
 * Messages that the code logs are read from Logged.
 */
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Managers;
using Zvk.Client.Ui;
using Zvk.Client.Ui.Windows;
using Zvk.Schema;

namespace Zvk.Tests.Client.Core;

public class DataBindingTests : GameTest
{
    private sealed class Reader : DelegatedBehaviour
    {
        public List<object?> Read { get; } = [];

        public void OnData(object? data) => Read.Add(data);
        public void OnCount(int count) => Read.Add(count);

        /// <summary>
        /// Unbinds itself while it is being called. With autoTrigger this happens inside Bind,
        /// before Bind has returned.
        /// </summary>
        public void OnFirst(object? data)
        {
            Read.Add(data);
            Unbind("a", OnFirst);
        }
    }

    private readonly DataBindingManager _manager = Make<DataBindingManager>();
    private readonly Reader _reader = Make<Reader>();

    /// <summary>
    /// Slashes at the ends of a path are dropped, and a slash inside the braces is ignored. A name
    /// without a value, or with an empty one, stays in its braces and is logged, whereas empty or
    /// unclosed braces stay without a message. Rows without a third argument expect an empty log.
    /// </summary>
    [Theory]
    [InlineData("/a/b/", "a/b")]
    [InlineData("/{worldId}/mail/", "7/mail")]
    [InlineData("{worldId}/{/worldId}/{worldId}", "7/7/7")]
    [InlineData("{name}{worldId}", "Ann7")]
    [InlineData("{}/{open", "{}/{open")]
    [InlineData("/{nobody}/x/", "{nobody}/x", "databinding {nobody} in path /{nobody}/x/ is empty or undefined.")]
    [InlineData("{empty}", "{empty}", "databinding {empty} in path {empty} is empty or undefined.")]
    public void Names_in_braces_in_a_path_are_replaced_by_their_values(string path, string key, params string[] lines)
    {
        _manager.SetData("worldId", 7L);
        _manager.SetData("name", "Ann");
        _manager.SetData("empty", "");
        Assert.Equal(key, DataBindingManager.PerformSubstitution(path));
        Assert.Equal(lines, Logged);
    }

    [Fact]
    public void Subscribers_are_told_of_every_change_in_the_data_table()
    {
        // The path "/a/" and the key "a" mean the same entry. The first null in the expected list
        // comes from autoTrigger, before a value is set; the second 1 shows that writing an equal
        // value notifies too.
        _reader.Bind("/a/", _reader.OnData, autoTrigger: true);
        _reader.SetData("a", 1);
        _reader.SetData("a", 1);
        _reader.SetData("a", null);
        Assert.Equal([null, 1, 1, null], _reader.Read);
        Assert.True(_reader.IsBinded("a"));

        _reader.Unbind("a", _reader.OnData);
        _reader.SetData("a", 2);
        // The write still reaches the table after unbinding; only the callback stays silent.
        Assert.Equal(4, _reader.Read.Count);
        Assert.Equal(2, _reader.GetData("a"));
        Assert.False(_reader.IsBinded("a"));
    }

    /// <summary>
    /// Bind delivers the 1 at once, and OnFirst unbinds in that call. If Bind completed the
    /// subscription afterwards, the 2 would arrive as well.
    /// </summary>
    [Fact]
    public void A_callback_may_unbind_itself_in_its_first_call()
    {
        _reader.SetData("a", 1);
        _reader.Bind("a", _reader.OnFirst, autoTrigger: true);
        _reader.SetData("a", 2);
        Assert.Equal([1], _reader.Read);
    }

    /// <summary>
    /// A long isn't converted to int: 5L reaches OnCount as 0, so the callback is called rather
    /// than skipped. Reading with a nullable or reference type gives null instead.
    /// </summary>
    [Fact]
    public void A_value_of_another_type_reads_as_the_default()
    {
        _reader.BindAs<int>("a", _reader.OnCount);
        _reader.SetData("a", 5);
        _reader.SetData("a", 5L);
        Assert.Equal([5, 0], _reader.Read);
        Assert.Equal(5L, _reader.GetDataAs<long>("a"));
        Assert.Null(_reader.GetDataAs<int?>("a"));
        Assert.Null(_reader.GetDataAs<string>("a"));

        _reader.UnbindAs<int>("a", _reader.OnCount);
        _reader.SetData("a", 6);
        Assert.Equal(2, _reader.Read.Count);
    }

    /// <summary>
    /// The number 6 is 4 + 2, so the flag 2 is set in it, while 0 has no flags. Text that isn't a
    /// number counts as 0.
    /// </summary>
    [Theory]
    [InlineData(6, 6)]
    [InlineData(6L, 6)]
    [InlineData(6.0, 6)]
    [InlineData("6", 6)]
    [InlineData("six", 0)]
    [InlineData(null, 0)]
    public void Numbers_that_scripts_store_count_whatever_their_type(object? written, int number)
    {
        _manager.SetData("PlayerOptions", written);
        _manager.SetData("LockInputFlags", written);
        Assert.Equal(number, DataBinding.ToNumber(written));
        Assert.Equal(number != 0, UIPlayerOptions.HasOption(2));
        Assert.Equal(number != 0, Make<UIBaseProcess>().IsLockInput((LockInputFlag)2));
    }

    /// <summary>
    /// The first subscriber throws twice: inside Bind because of autoTrigger, logged as
    /// DataBinding, and again on SetData, logged as WeakEvent. The second subscriber must still get
    /// the 1.
    /// </summary>
    [Fact]
    public void A_failing_subscriber_keeps_no_other_from_being_told()
    {
        _reader.Bind("a", _ => throw new InvalidOperationException("first"), autoTrigger: true);
        _reader.Bind("a", _reader.OnData);
        _reader.SetData("a", 1);
        Assert.Equal([1], _reader.Read);
        Assert.Contains("|DataBinding]", Logged[0]);
        Assert.Contains("|WeakEvent]", Logged[1]);
    }

    /// <summary>
    /// The 2 falls after ClearDataBinding and the 3 after ClearUp, so neither is heard. The second
    /// Bind has no autoTrigger, which would add the stored value to Read.
    /// </summary>
    [Fact]
    public void Clearing_the_data_table_or_a_component_ends_subscriptions()
    {
        _reader.Bind("a", _reader.OnData);
        _reader.SetData("a", 1);
        _reader.ClearDataBinding();
        _reader.SetData("a", 2);
        _reader.Bind("a", _reader.OnData);
        _reader.ClearUp();
        _reader.SetData("a", 3);
        Assert.Equal([1], _reader.Read);
    }

    [Fact]
    public void Binding_data_without_a_data_table_does_nothing()
    {
        // Without the manager, binding, writing and reading must pass quietly instead of throwing.
        _manager.DestroyNow();
        _reader.Bind("a", _reader.OnData, autoTrigger: true);
        _reader.SetData("a", 1);
        Assert.Null(_reader.GetData("a"));
        Assert.Empty(_reader.Read);
    }
}
