namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Fades the actor in or out over the length of an action. Actions without an alpha option leave its opacity as it is.</summary>
public sealed class ActorAlpha : ActorLogicImpl
{
    public void SetAlpha(float val) => mManager.SetRenderAlpha(val);

    protected override void Init() => Show(0);

    protected override void Tick(float time, float delta) => Show(mManager.mNormalizedTime);

    private void Show(float progress)
    {
        if (mLogicData.alphaOption != 0)
            SetAlpha(mLogicData.alphaOption > 0 ? progress : 1 - progress);
    }
}
