using Zvk.Engine.Frame;
using Zvk.Widgets.Labels;

namespace Zvk.Widgets.Motion;

/// <summary>Shows the text of its label character by character. The lines break as those of the whole text.</summary>
public sealed class Typewriter : Component
{
    public int charactersPerSecond = 20;

    /// <summary>Extra seconds after a sentence, half of it after a comma.</summary>
    public float pauseAfterSentence;

    public bool ignoreTimeScale = true;
    public CallbackList onFinished = new();

    private Label? _label;
    private float _time;

    public bool isActive { get; private set; }

    /// <summary>Starts from the first character. To be called after the text has changed.</summary>
    public void ResetToBeginning()
    {
        _label = Get<Label>();
        _time = 0;
        isActive = _label is not null;
        if (_label is not null)
            _label.visibleLetters = 0;
    }

    /// <summary>Shows the whole text at once.</summary>
    public void Finish()
    {
        if (!isActive)
            return;
        isActive = false;
        if (_label.IsAlive())
            _label.visibleLetters = int.MaxValue;
        onFinished.Run();
    }

    protected override void OnEnabled() => ResetToBeginning();

    protected override void OnDisabled() => Finish();

    protected override void OnFrame()
    {
        if (!isActive || !_label.IsAlive())
            return;
        _time += ignoreTimeScale ? RealTime.deltaTime : Clock.Delta;
        var text = _label.plainText;
        var shown = _label.visibleLetters;
        while (shown < text.Length && _time > 0)
        {
            _time -= 1f / Math.Max(1, charactersPerSecond) + text[shown] switch
            {
                '.' or '!' or '?' or '。' or '！' or '？' => pauseAfterSentence,
                ',' or '，' or '、' => pauseAfterSentence / 2,
                _ => 0,
            };
            shown++;
        }
        _label.visibleLetters = shown;
        if (shown >= text.Length)
            Finish();
    }
}
