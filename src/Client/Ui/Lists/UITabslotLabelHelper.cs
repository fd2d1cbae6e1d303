using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;
using Zvk.Widgets;
using Zvk.Widgets.Labels;

namespace Zvk.Client.Ui.Lists;

/// <summary>
/// Centres the labels of a tab by the width of their text, but only in the languages "chs" and "cht". The sample game's Chinese is "zh".
/// </summary>
public sealed class UITabslotLabelHelper : Component
{
    public SceneObject? mParent;
    public SceneObject[]? mLabelObj;
    public int[]? mSpans;

    protected override void OnCreated()
    {
        if (ConfigDataManager.Instance is not { } config)
            return;
        if (Get<UICenterHelper>() is not null)
        {
            GameDebug.LogWarning("duplicate CenterHelper", " CenterHelper already exist");
            return;
        }
        if (config.Preferences?.Get<string>("language") is not ("chs" or "cht"))
            return;
        Owner.Add<UICenterHelper>(helper => (helper.parent, helper.spans) = (mParent, mSpans));
        foreach (var place in mLabelObj ?? [])
        {
            if (place.Alive()?.Get<Label>() is not { } label)
                continue;
            label.overflow = Overflow.ResizeFreely;
            if (place == Owner)
                label.pivot = Pivot.Center;
        }
    }
}
