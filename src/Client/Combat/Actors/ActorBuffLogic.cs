using Zvk.Client.Combat.Flow;
using Zvk.Client.Core.Logging;

namespace Zvk.Client.Combat.Actors;

public enum ActorSpecialState
{
    None = 0,

    /// <summary>Hits have no effect on the actor.</summary>
    Invincible = 1,

    /// <summary>The actor ducks: hits do no damage.</summary>
    AutoDefence = 2,

    /// <summary>Hits start no reaction.</summary>
    Shield = 3,

    /// <summary>The number of states.</summary>
    Max = 4,
}

/// <summary>An actor's health, and the special states that it is in.</summary>
public sealed class ActorBuffLogic
{
    private const string Tag = "Actor";

    private readonly int[] _states = new int[(int)ActorSpecialState.Max];
    private ActorGameInfo _info = null!;

    public void InitBuffLogic(ActorProcess process) => _info = process.m_gameInfo;

    /// <summary>0 ends the state.</summary>
    public void SetSpecialState(ActorSpecialState state, int val) => _states[(int)state] = val;

    public bool HaveSpecialState(ActorSpecialState state) => _states[(int)state] != 0;

    public void ClearAllBuffLogic() => Array.Clear(_states);

    public int GetTotalMaxHp() => _info.MaxHp;

    public int GetCurHp() => _info.Hp;

    public bool IsDead() => _info.Hp < 1;

    public float GetHpPercent()
    {
        if (_info.MaxHp != 0)
            return (float)_info.Hp / _info.MaxHp;
        GameDebug.LogWarning(Tag, "MaxHp = 0?");
        return 1;
    }

    /// <summary>Sets the health, at most to the actor's full health, and tells the windows.</summary>
    public void SetCurHp(int val)
    {
        var max = GetTotalMaxHp();
        if (val > max)
        {
            GameDebug.LogWarning(Tag, $"{val} > {max}");
            val = max;
        }
        _info.Hp = val;
        FightEvents.HpChange.Broadcast(_info.UniqueID, GetHpPercent(), val);
    }

    /// <summary>Adds <paramref name="val"/> to the health, but doesn't let it fall below <paramref name="min"/>.</summary>
    public void SetHpChange(int val, int min)
    {
        if (FightLuaLogic.Instance?.NoDamage() != true)
            SetCurHp(Math.Max(min, Math.Min(_info.MaxHp, _info.Hp + val)));
    }
}
