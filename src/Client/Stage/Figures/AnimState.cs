namespace Zvk.Client.Stage.Figures;

/// <summary>The animation that plays, for those who only need its time.</summary>
public sealed class AnimState
{
    public AnimationState2D? state2D;

    public bool IsNull() => state2D is null;

    public float GetTime() => state2D?.time ?? 0;

    public float GetNormalizedTime() => state2D?.normalizedTime ?? 0;

    public void SetPause() => state2D?.Pause();

    public void SetResume() => state2D?.Resume();
}
