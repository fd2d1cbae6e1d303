using Zvk.Engine.Animation;

namespace Zvk.Client.Stage.Figures;

/// <summary>An animation of frames or of a model, for callers that treat both alike. If there are both, the frames count.</summary>
public sealed class AnimState
{
    public AnimationState2D? state2D;
    public ClipState? state3D;

    /// <summary>The speed of the model's clip, which it gets back after a pause.</summary>
    public float speed = 1;

    public string GetName() => state2D?.Name ?? state3D?.Name ?? "NULL";
    public float GetTime() => state2D?.time ?? state3D?.Time ?? 0;
    public float GetNormalizedTime() => state2D?.normalizedTime ?? (state3D is { Length: > 0 } clip ? clip.Time / clip.Length : 0);
    public bool IsNull() => state2D is null && state3D is null;

    public void SetPause()
    {
        if (state2D is not null)
            state2D.Pause();
        else if (state3D is not null)
            state3D.Speed = 0;
    }

    public void SetResume()
    {
        if (state2D is not null)
            state2D.Resume();
        else if (state3D is not null)
            state3D.Speed = speed;
    }
}
