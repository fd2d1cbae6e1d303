using System.Numerics;
using Zvk.Client.Ui.Order;
using Zvk.Engine.Animation;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Engine.Text;
using Zvk.Widgets;
using Zvk.Widgets.Labels;

namespace Zvk.Client.Ui.Hud;

/// <summary>
/// Shows short texts above somebody, such as damage: each pops up, rises, fades and is reused. A <see cref="UIFollowTarget"/> on
/// the same object keeps them there. Put both below an <see cref="AutoDepthDelimiter"/> of mode Ignore, in a panel of their own.
/// </summary>
public sealed class HUDText : Component
{
    /// <summary>One text, shown or waiting to be.</summary>
    public sealed class Entry(Label label, Transform root)
    {
        /// <summary>When it was shown, in game time.</summary>
        public float time = Clock.Time;

        /// <summary>Stays above the texts that were shown later.</summary>
        public bool jump = true;

        /// <summary>Stays at the place of the scene where it was shown, even if the target moves on.</summary>
        public bool world = true;

        public Vector3 offPos;
        public Vector3 beginPos;
        public readonly Label label = label;
        public readonly Transform root = root;
    }

    private const float SmallestScale = 0.001f;

    private static readonly Vector3 _parkingPlace = new(0, -10000, 0);

    public WidgetFont? m_bitmapFont;

    /// <summary>If set, used instead of <see cref="m_bitmapFont"/>.</summary>
    public Font? m_trueTypeFont;

    public int m_fontSize = 16;
    public FontStyle m_fontStyle;
    public bool m_applyGradient;
    public Color m_gradientTop = Color.White;
    public Color m_gradienBottom = new(0.7f, 0.7f, 0.7f);
    public LabelEffect m_effect;
    public Color m_effectColor = Color.Black;
    public int m_spacingX;
    public int m_spacingY;

    // Height, alpha and scale by the age of a text in seconds.
    public AnimationCurve m_offsetCurve = new(new KeyFrame(0, 0), new KeyFrame(3, 40));
    public AnimationCurve m_alphaCurve = new(new KeyFrame(1, 1), new KeyFrame(3, 0));
    public AnimationCurve m_scaleCurve = new(new KeyFrame(0, 0), new KeyFrame(0.25f, 1));

    private readonly Pool<Entry> _entries;

    /// <summary>The texts that show now, the oldest first.</summary>
    private readonly List<Entry> _shown = [];

    private UIFollowTarget? _follow;
    private int _maxCount;

    public HUDText() => _entries = new(MakeEntry);

    /// <summary>The font in use, of either kind. Setting one kind removes the other.</summary>
    [Momentary]
    public EngineObject? ambigiousFont
    {
        get => (EngineObject?)m_trueTypeFont.Alive() ?? m_bitmapFont.Alive();
        set => (m_trueTypeFont, m_bitmapFont) = (value as Font, value as WidgetFont);
    }

    public bool isVisible => _shown.Count > 0;

    /// <summary>
    /// Creates the labels for as many texts as may show at once. They are scaled like <paramref name="trans"/>, within limits.
    /// </summary>
    public void Init(int maxCount, Transform trans)
    {
        _maxCount = maxCount;
        _entries.Fill(_entries.Idle + maxCount);
        _follow = Get<UIFollowTarget>();
        var scale = Math.Clamp(trans.Scale.Y, 0.8f, 1.5f);
        for (var i = 0; i < m_scaleCurve.Keys.Count; i++)
            m_scaleCurve.Keys[i] = m_scaleCurve.Keys[i] with { Value = m_scaleCurve.Keys[i].Value * scale };
    }

    /// <summary>Shows a text, unless too many show already. A size below 1 stands for <see cref="m_fontSize"/>.</summary>
    public void Add(string str, Color c, Vector3 off, int fontSize, bool jump, bool world)
    {
        if (!Enabled || _entries.Idle == 0 && _shown.Count >= _maxCount)
            return;
        var entry = _entries.Take();
        (entry.time, entry.jump, entry.world, entry.offPos, entry.beginPos) = (Clock.Time, jump, world, off, Vector3.Zero);
        entry.label.color = c with { A = 0 };
        entry.label.fontSize = fontSize < 1 ? m_fontSize : fontSize;
        entry.label.text = str;
        if (world && _follow.IsAlive())
        {
            entry.label.Owner.SetParent(Owner.Parent, keepWorldPose: false);
            entry.beginPos = _follow.GetTargetPosition();
        }
        _shown.Add(entry);
    }

    protected override void OnEnabled() => Show(true);

    protected override void OnDisabled() => Show(false);

    protected override void OnDestroyed()
    {
        foreach (var entry in _shown)
            entry.label.Owner.Destroy();
    }

    protected override void OnFrame()
    {
        if (_shown.Count == 0)
            return;
        var end = MathF.Max(End(m_offsetCurve), MathF.Max(End(m_alphaCurve), End(m_scaleCurve)));
        var stack = 0f;
        for (var i = _shown.Count - 1; i >= 0; i--)
        {
            var age = Clock.Time - _shown[i].time;
            if (age < 0 || age > end)
                Park(i);
            else
                stack = Place(_shown[i], age, stack);
        }
    }

    /// <summary>
    /// Switches the texts that show on or off. Those that stay at their place in the scene aren't children of this
    /// object and would remain visible.
    /// </summary>
    private void Show(bool on)
    {
        foreach (var entry in _shown)
            entry.label.Owner.Active = on;
    }

    private static float End(AnimationCurve curve) => curve.Keys.Count == 0 ? 0 : curve.Keys[^1].Time;

    /// <summary>Returns the height above which the next older text has to stay.</summary>
    private float Place(Entry entry, float age, float stack)
    {
        var (label, transform) = (entry.label, entry.label.Transform);
        var offset = m_offsetCurve.Evaluate(age);
        var scale = MathF.Max(m_scaleCurve.Evaluate(age), SmallestScale);
        stack = MathF.Max(stack, offset);
        label.alpha = m_alphaCurve.Evaluate(age);
        transform.LocalScale = new(scale);
        transform.LocalPosition = new Vector3(0, entry.jump ? stack : offset, 0) + entry.offPos
            + (entry.world && _follow.IsAlive() ? _follow.RefreshUIPosition(entry.beginPos) : Vector3.Zero);
        return stack + MathF.Round(scale * label.fontSize);
    }

    private Entry MakeEntry()
    {
        var label = WidgetTools.AddWidget<Label>(Owner, int.MaxValue);
        label.useSelfAlpha = true;
        label.dynamicFont = m_trueTypeFont.Alive();
        label.bitmapFont = m_trueTypeFont.IsAlive() ? null : m_bitmapFont.Alive();
        label.fontSize = m_fontSize;
        label.fontStyle = m_fontStyle;
        (label.applyGradient, label.gradientTop, label.gradientBottom) = (m_applyGradient, m_gradientTop, m_gradienBottom);
        (label.effectStyle, label.effectColor) = (m_effect, m_effectColor);
        (label.spacingX, label.spacingY) = (m_spacingX, m_spacingY);
        label.overflow = Overflow.ResizeFreely;
        // In this style white text shows the digits of a bitmap font in the colours in which they were drawn.
        label.symbolStyle = SymbolStyle.Colored;
        label.Transform.LocalPosition = _parkingPlace;
        return new(label, Transform);
    }

    private void Park(int index)
    {
        var entry = _shown[index];
        _shown.RemoveAt(index);
        if (entry.label.Transform.Parent != entry.root)
            entry.label.Owner.SetParent(entry.root.Owner, keepWorldPose: false);
        entry.label.Transform.LocalPosition = _parkingPlace;
        _entries.Give(entry);
    }
}
