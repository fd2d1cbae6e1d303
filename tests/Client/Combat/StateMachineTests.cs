/*
 * Checks the state machine by the order of its calls and the values it accepts. Two states and a
 * handler of CurStateChangedEvent write into one shared list, so a single comparison shows how
 * leaving, reporting and entering follow each other. The other tests add parameters, read them
 * through conditions and transitions, or watch the events of parameters and the blackboard. A
 * parameter has to be added before it is set, and a transition is only tried from the state that
 * is current.
 */
using Zvk.Client.Combat.States.Machine;
using static Zvk.Client.Combat.States.Machine.ConditionType;

namespace Zvk.Tests.Client.Combat;

public sealed class StateMachineTests
{
    private readonly FSM _fsm = new();
    private readonly List<string> _calls = [];

    public StateMachineTests()
    {
        // Both states get the same list, otherwise the order between them would be lost.
        _fsm.AddState(new Walk { Calls = _calls });
        _fsm.AddState(new Stand { Calls = _calls });
        _fsm.CurStateChangedEvent += fsm => _calls.Add($"{fsm.LastState}>{fsm.CurState}");
    }

    [Fact]
    public void A_state_is_left_before_the_next_begins_and_can_follow_itself()
    {
        _fsm.ChangeState<Walk>();
        _fsm.ChangeState(nameof(Walk));
        _fsm.ChangeState<Stand>();
        _fsm.RevertToPreState();
        // In a change the old state is left while it is still CurState and NextState is already
        // set; then the event is raised, and the new state is entered last. The first change has
        // nothing to leave, so its entry begins with an empty name.
        Assert.Equal([">Walk", "+Walk", "-Walk Walk", "Walk>Walk", "+Walk", "-Walk Stand", "Walk>Stand", "+Stand", "-Stand Walk", "Stand>Walk", "+Walk"], _calls);
        Assert.Throws<KeyNotFoundException>(() => _fsm.ChangeState("Run"));
    }

    /// <summary>
    /// The parameter is 2 and stands on the left. Less | GreaterEquals with 2 fails because 2 &lt;
    /// 2 is false, although 2 &gt;= 2 would hold. None and Func never hold for a number.
    /// </summary>
    [Theory]
    [InlineData(Less, 3, true)]
    [InlineData(Less, 2, false)]
    [InlineData(Less | GreaterEquals, 2, false)]
    [InlineData(ConditionType.Equals, 2, true)]
    [InlineData(Greater | NotEquals, 3, false)]
    [InlineData(NotEquals, 3, true)]
    [InlineData(None, 2, false)]
    [InlineData(Func, 2, false)]
    public void Of_several_comparisons_in_a_condition_the_first_counts(ConditionType type, double target, bool holds)
    {
        _fsm.AddParam("count", ParamType.Int);
        _fsm.SetParamValue("count", 2);
        Assert.Equal(holds, new Condition("count", target, type).Check(_fsm));
    }

    [Fact]
    public void Conditions_can_also_use_booleans_and_functions()
    {
        _fsm.AddParam("lit", ParamType.Boolean);
        // A new boolean is false, so it differs from true.
        Assert.True(new Condition("lit", true, NotEquals).Check(_fsm));
        // An ordering makes no sense for booleans, and adding one makes the condition fail. An
        // unknown parameter fails as well instead of throwing.
        Assert.False(new Condition("lit", true, NotEquals | Less).Check(_fsm));
        Assert.False(new Condition("gone", true, NotEquals).Check(_fsm));

        object?[]? got = null;
        // The handler keeps its arguments and returns true only if they are null. A single value
        // reaches it wrapped in an array, while an array is passed on as the same object.
        _fsm.AddParam(new ParamFunc("ask", (FuncParamHandler)(objs => (got = objs) is null)));
        Assert.True(new Condition("ask", null, None).Check(_fsm));
        Assert.False(new Condition("ask", 5, None).Check(_fsm));
        Assert.Equal([5], got!);
        object?[] several = [1, "x"];
        new Condition("ask", several, None).Check(_fsm);
        Assert.Same(several, got);
    }

    [Fact]
    public void When_a_value_changes_the_first_transition_whose_condition_holds_is_taken()
    {
        _fsm.AddParam("speed", ParamType.Float);
        FSM.TransitionTo(_fsm, nameof(Stand), nameof(Walk), [new("speed", 0, Greater)], addInSameStateNameTransition: true);
        FSM.TransitionTo(_fsm, nameof(Stand), nameof(Stand), [], addInSameStateNameTransition: true);
        // Its condition joins the first transition to Walk, which is why only two transitions are
        // counted. Walk now needs a speed above 0 and below 9.
        FSM.TransitionTo(_fsm, nameof(Stand), nameof(Walk), [new("speed", 9, Less)], addInSameStateNameTransition: true);
        _fsm.ChangeState<Stand>();
        // A speed of 9 fails the second condition of Walk, so Stand remains the current state.
        _fsm.SetParamValue("speed", 9);
        Assert.Equal(2, _fsm.GetState<Stand>().Transitions.Count);
        Assert.Same(_fsm.GetState<Stand>(), _fsm.CurState);

        // A speed of 4 meets both conditions, and the transition to Walk comes before the one to
        // Stand.
        _fsm.SetParamValue("speed", 4);
        Assert.Same(_fsm.GetState<Walk>(), _fsm.CurState);
    }

    [Fact]
    public void A_value_that_does_not_fit_its_parameter_is_refused_and_changes_nothing()
    {
        _fsm.AddParam("count", ParamType.Int);
        var changes = new List<string>();
        _fsm.ParamsChangedEvent += (_, args) => changes.Add($"{args.LastValue.Value}>{args.CurValue.Value}");
        // A fraction is rounded to fit the parameter, so 2.7 becomes 3. Setting 3 again is still
        // reported as a change.
        _fsm.SetParamValue("count", 2.7);
        _fsm.SetParamValue("count", 3);
        Assert.Equal(["0>3", "3>3"], changes);

        // Select is lazy, so these calls run only inside the comparison below. They may run more
        // than once without harm, since a refused value changes nothing. Only the first line of a
        // message is compared.
        var complaints = ((Action[])[
            () => _fsm.SetParamValue("count", 2.7, autoAsValue: false), () => _fsm.SetParamValue("count", "many"), () => _fsm.SetParamValue("gone", 1),
            () => _fsm.AddParam("count", ParamType.Boolean), () => _ = new ParamValue("odd", ParamType.Boolean),
            () => FSM.CheckParamValidated(_fsm, "count", null, Less), () => FSM.CheckParamValidated(_fsm, "count", 2f, Less)])
            .Select(static slip => Assert.Throws<InvalidOperationException>(slip).Message.Split('\n')[0]);
        Assert.Equal([
            "FSM.SetParamValue param : name : count, value is invalidated : 2.7", "FSM.SetParamValue param : name : count, value is invalidated : many",
            "FSM.SetParamValue param : name : gone is not contains",
            "FSM AddParam name : count, is already def, but still add param same name, but type different, src type : Int, new type : Boolean",
            "FSMParamValue new type : Boolean unhandled", "args can not be null", "args ValidatedSelf invalidated : 2"], complaints);
        Assert.Equal(3, _fsm.GetParam("count")!.Value);
    }

    [Fact]
    public void A_blackboard_reports_added_changed_and_removed_data()
    {
        var events = new List<BlackBoardEventType>();
        _fsm.Blackboard.OnBlackBoardEvent += (_, kind) => events.Add(kind);
        _fsm.Blackboard.AddData("lamp", "lit");
        // Adding under a name that exists replaces the value and counts as a change. So does
        // UpdateData, which passes no value. Removing what is already gone returns null and raises
        // no event.
        _fsm.Blackboard.AddData("lamp", "out");
        _fsm.Blackboard.UpdateData("lamp");
        Assert.Equal("out", _fsm.Blackboard.GetData<string>("lamp"));
        Assert.Equal("out", _fsm.Blackboard.RemoveData("lamp"));
        Assert.Null(_fsm.Blackboard.RemoveData("lamp"));
        Assert.Equal([BlackBoardEventType.Add, BlackBoardEventType.Modify, BlackBoardEventType.Modify, BlackBoardEventType.Remove], events);
    }

    private abstract class Noting : State
    {
        public List<string> Calls = [];

        public override void InitState(FSM fsm) { }
        public override void EnterState(FSM fsm) => Calls.Add($"+{Name}");
        /// <summary>
        /// Writes both names to show that the machine still points to the old state while it is
        /// being left.
        /// </summary>
        public override void LeaveState(FSM fsm) => Calls.Add($"-{fsm.CurState} {fsm.NextState}");
        public override void TickState(FSM fsm, float delta) { }
    }

    /// <summary>
    /// The machine finds a state by its type name, so renaming this class changes the expected
    /// texts above.
    /// </summary>
    private sealed class Walk : Noting;

    private sealed class Stand : Noting;
}
