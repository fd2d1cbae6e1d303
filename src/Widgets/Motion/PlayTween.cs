namespace Zvk.Widgets.Motion;

/// <summary>Plays the tweens of a group on an object when the chosen event happens to this one.</summary>
public sealed class PlayTween : PlayOnTrigger
{
    /// <summary>The object with the tweens; null for this one.</summary>
    public SceneObject? target;

    public int group;
    public bool includeChildren;

    /// <summary>The tweens start from the beginning instead of their current values.</summary>
    public bool resetOnPlay;

    private int _running;

    public override void Play(bool forward)
    {
        var obj = target.Alive() ?? Owner;
        obj.Active = true;
        var tweens = includeChildren ? obj.GetAllBelow<Tween>(includeInactive: true) : [.. obj.Components.OfType<Tween>()];
        _running = 0;
        foreach (var tween in tweens)
        {
            if (tween.group != group)
                continue;
            _running++;
            tween.onFinished.Add(EndOne, oneShot: true);
            if (playDirection == PlayDirection.Toggle)
            {
                tween.Toggle();
                continue;
            }
            var isForward = forward == (playDirection == PlayDirection.Forward);
            tween.Play(isForward);
            if (resetOnPlay)
                tween.ResetToBeginning();
        }
    }

    private void EndOne()
    {
        if (--_running == 0)
            onFinished.Run();
    }
}
