namespace Zvk.Client.Combat.Flow;

/// <summary>One team against the other.</summary>
public sealed class FightRoundNormalMode : FightRoundBase
{
    public static new FightRoundNormalMode? Instance { get; private set; }

    protected override void InitImpl()
    {
        base.InitImpl();
        Instance = this;
    }

    protected override void ExitImpl()
    {
        base.ExitImpl();
        Instance = null;
    }
}
