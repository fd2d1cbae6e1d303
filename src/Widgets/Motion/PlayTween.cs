namespace Zvk.Widgets.Motion;

/// <summary>Plays the tweens of a group on an object when this one is used.</summary>
public sealed class PlayTween : PlayOnTrigger
{
    /// <summary>This object, when none is set.</summary>
    public SceneObject? target;

    public int group;
    public bool includeChildren;

    /// <summary>Tweens start from the beginning instead of going on from where they stand.</summary>
    public bool resetOnPlay;

    private int _running;

    public override void Play(bool forward)
    {
        var place = target.Alive() ?? Owner;
        place.Active = true;
        var tweens = includeChildren ? place.GetAllBelow<Tween>(includeInactive: true) : [.. place.Components.OfType<Tween>()];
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
            var ahead = forward == (playDirection == PlayDirection.Forward);
            tween.Play(ahead);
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
