using Zvk.Client.Scene;
using Zvk.Engine.Objects;
using Zvk.Widgets;

namespace Zvk.Client.Ui.Windows;

/// <summary>Makes the widget on its object as large as the screen, less the notches that it has to stay clear of.</summary>
public class UIWindowSize : Component
{
    /// <summary>True: the widget extends below the left notch. False: it begins beside it.</summary>
    public bool m_leftNotch = true;

    public bool m_rightNotch = true;

    public virtual void ScreenSizeChanged()
    {
        if (GameGlobal.DoesDeviceHaveNotch())
            Fit(WidgetRoot.LeftNotchWidth, WidgetRoot.RightNotchWidth);
        else
            Resize(0);
    }

    public void ScreenSizeChangedWithNotch(int notchWidth) => Fit(notchWidth, notchWidth);

    protected override void OnCreated() => ScreenSizeChanged();

    private void Fit(int leftNotch, int rightNotch)
    {
        var left = m_leftNotch ? 0 : leftNotch;
        var right = m_rightNotch ? 0 : rightNotch;
        Transform.LocalPosition = new(left / 2 - right / 2, 0, 0);
        Resize(left + right);
    }

    private void Resize(int reserved)
    {
        var widget = Owner.GetOrAdd<Widget>();
        widget.width = (int)MathF.Ceiling(UIBaseProcess.AdaptedAspect * UIBaseProcess.DesignHeight) - reserved;
        widget.height = UIBaseProcess.DesignHeight;
    }
}
