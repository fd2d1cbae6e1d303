/*
 * Counts how often a delayed or repeated call has run after each frame. Each entry of Delays pairs
 * a way to start the call with the expected counts, the first taken before a frame has passed.
 * Time runs at half speed, which stretches the scaled delays only.
 */
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Time;

namespace Zvk.Tests.Client.Core;

public class DelayTests : GameTest
{
    private sealed class Waiter : DelegatedBehaviour;

    /// <summary>Each delay with the number of calls made at once, and after each further frame of a tenth of a second.</summary>
    public static TheoryData<string, Action<DelegatedBehaviour, Action>, int[]> Delays => new()
    {
        { "no frames", (waiter, call) => waiter.DelayInvokeInFrames(0, call), [1, 1] },
        { "two frames", (waiter, call) => waiter.DelayInvokeInFrames(2, call), [0, 0, 1, 1] },
        { "end of frame", (waiter, call) => waiter.DelayInvokeEndOfFrame(call), [0, 1, 1] },
        { "no time", (waiter, call) => waiter.DelayInvokeInSeconds(0, call), [1, 1] },
        { "some time", (waiter, call) => waiter.DelayInvokeInSeconds(0.15f, call), [0, 0, 1, 1] },
        { "slow time", (waiter, call) => waiter.DelayInvokeInScaledSeconds(0.09f, call), [0, 0, 1, 1] },
        { "three times more", (waiter, call) => waiter.RepeatInvokeInSeconds(0.1f, call, 3), [1, 2, 3, 4, 4] },
        { "never", (waiter, call) => waiter.RepeatInvokeInSeconds(0.1f, call, 0), [0, 0] },
        { "for ever, without a wait", (waiter, call) => waiter.RepeatInvokeInScaledSeconds(0, call, -1), [1, 2, 3, 4] },
    };

    [Theory]
    [MemberData(nameof(Delays), DisableDiscoveryEnumeration = true)]
    public void Delayed_calls_come_when_they_are_due(string name, Action<DelegatedBehaviour, Action> start, int[] expected)
    {
        // A frame of 0.1 seconds adds 0.05 scaled seconds. The scaled delay of 0.09 is therefore
        // due after the second frame, at 0.1.
        GameTime.timeScale = 0.5f;
        Frames(1, 0.1f);
        var calls = 0;
        start(Make<Waiter>(), () => calls++);

        // Select is lazy: the frames run while string.Join reads the sequence below. Reading it a
        // second time would run more frames and change the counts.
        var counted = expected.Select((_, frame) =>
        {
            Frames(frame == 0 ? 0 : 1, 0.1f);
            return calls;
        });
        // The name is part of the comparison so that a failure shows which delay it concerns.
        Assert.Equal((name, string.Join(' ', expected)), (name, string.Join(' ', counted)));
    }
}
