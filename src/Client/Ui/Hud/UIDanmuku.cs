using System.Numerics;
using Zvk.Client.Core.Logging;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Motion;

namespace Zvk.Client.Ui.Hud;

/// <summary>
/// The view in which comments fly from the right edge of the screen to the left. Each of its children carries one: an object with
/// a label and a <see cref="TweenPosition"/>. <see cref="DanmukuManager"/> starts them.
/// </summary>
public sealed class UIDanmuku : Component
{
    /// <summary>The child that <see cref="Execute"/> copies.</summary>
    public const string CarrierName = "Comment";

    private const string Tag = "Danmu";

    /// <summary>Interface units a second at a speed of 1.</summary>
    private const float UnitsPerSpeed = 10;

    /// <summary>The share of the pause between batches that is saved when all lanes are free.</summary>
    private const double SavedPause = 0.7;

    /// <summary>The y of the topmost lane.</summary>
    public int PoolMaxYAxis = -190;

    /// <summary>The gap between two lanes, in addition to the height of the text.</summary>
    public int PoolSpacing = 15;

    /// <summary>The number of lanes.</summary>
    public int PoolSize = 8;

    /// <summary>How many comments may wait, and how many carriers <see cref="Execute"/> creates.</summary>
    public int MaxInScreen = 30;

    /// <summary>Seconds by which each lane starts later than the one above it.</summary>
    public float DanmuInterval = 0.1f;

    /// <summary>Texts with fewer characters are never sped up.</summary>
    public int FixedSpeedLength = 6;

    public float DefaultSpeed = 21;

    /// <summary>The highest number of comments in a batch.</summary>
    public int BatchSize = 7;

    /// <summary>The longest pause between two batches, in seconds.</summary>
    public float BatchInterval = 2;

    /// <summary>The pause between batches now: the more lanes are free, the shorter.</summary>
    public float BatchIntervalInUse;

    /// <summary>How many more comments may be sped up. Each one that arrives adds one.</summary>
    public int SpeedUpCnt;

    // Limits of the random factor on the speed: of usual comments, and of those that are sped up.
    public Vector2 SelfRange = new(0.9f, 1.1f);
    public Vector2 AccelerateRange = new(1.15f, 1.45f);

    [Momentary]
    public int ScreenHeight { get; set; }

    [Momentary]
    public int ScreenWidth { get; set; }

    /// <summary>Starts a comment on one of the carriers. Returns false if the carrier lacks a component.</summary>
    public bool StartDanmu(SceneObject? carrier, string text, bool speedUp, float speed, int lane)
    {
        if (carrier is null)
            return false;
        if (carrier.Get<Label>() is not { } label || carrier.Get<TweenPosition>() is not { } tween)
        {
            GameDebug.LogWarning(Tag, $"{carrier.Name} has no label or no TweenPosition");
            return false;
        }
        label.text = text;
        var y = PoolMaxYAxis - (label.fontSize + PoolSpacing) * lane;
        tween.ignoreTimeScale = false;
        tween.from = new(ScreenWidth / 2 + label.width / 2, y, 0);
        tween.to = new(-label.width / 2 - ScreenWidth / 2, y, 0);
        tween.delay = DanmuInterval * lane;
        tween.duration = (tween.from.X - tween.to.X) / (speed * UnitsPerSpeed);
        tween.PlayForward();
        tween.ResetToBeginning();
        tween.onFinished.Set(() => Arrive(carrier, tween));
        carrier.Active = true;
        return true;
    }

    /// <summary>Copies the carrier named <see cref="CarrierName"/> until there are enough.</summary>
    public void Execute()
    {
        if (Owner.Child(CarrierName) is not { } model)
            return;
        while (Owner.Children.Count < MaxInScreen)
            model.Clone(Owner).Active = false;
    }

    /// <summary>A random number between X and Y of the range.</summary>
    internal static float RandomIn(Vector2 range) => float.Lerp(range.X, range.Y, Chance.Value);

    internal void ScreenSizeChanged()
    {
        ScreenHeight = UIBaseProcess.DesignHeight;
        ScreenWidth = (int)MathF.Ceiling(UIBaseProcess.AdaptedAspect * UIBaseProcess.DesignHeight);
    }

    internal void AdjustInterval(List<int> lanes)
    {
        var free = PoolSize - lanes.Count(static left => left > 0);
        BatchIntervalInUse = (float)(BatchInterval - BatchInterval * SavedPause * free / PoolSize);
    }

    protected override void OnStart()
    {
        ScreenSizeChanged();
        DanmukuManager.Instance?.DanmuPoolReady = [.. new int[PoolSize]];
        BatchIntervalInUse = BatchInterval;
    }

    private void Arrive(SceneObject carrier, TweenPosition tween)
    {
        carrier.Active = false;
        tween.Enabled = false;
        tween.ResetToBeginning();
        SpeedUpCnt++;
        DanmukuManager.Instance?.OnMoveFinish(carrier);
    }
}
