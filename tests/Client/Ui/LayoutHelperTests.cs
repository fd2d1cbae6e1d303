/*
 * Builds small trees of scene objects, adds a layout component to them and compares the positions,
 * lengths or number of children that come out. The order in the tests matters: what a component
 * reads is set before it is added or before the next frame runs. Some components have done their
 * work as soon as they are added, others are given one or two frames. The tests of the chat and of
 * the Chinese tabs start the application facade first.
 */
using System.Numerics;
using Zvk.Client.Content;
using Zvk.Client.Core.Host;
using Zvk.Client.Core.Managers;
using Zvk.Client.Ui.Lists;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Scripting;
using Zvk.Widgets;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Events;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Layout;

namespace Zvk.Tests.Client.Ui;

/// <summary>Small components that lay out a window by its content and by the size of the screen.</summary>
public sealed class LayoutHelperTests : GameTest
{
    /// <summary>
    /// In the first case the widths 100, 50 and 80 with two gaps of 10 give 250, so the row starts
    /// 125 left of the middle and its members lie at 0, 110 and 170. Hiding the second member also
    /// drops a gap: 100 + 10 + 80 = 190. A column adds up the heights 20, 30 and 40 in the same way
    /// and runs downwards from 55 above the middle.
    /// </summary>
    [Theory]
    [InlineData(UICenterHelper.Mode.horizatal, true, "0 110 170", 250, -125)]
    [InlineData(UICenterHelper.Mode.horizatal, false, "0 0 110", 190, -95)]
    [InlineData(UICenterHelper.Mode.vertical, true, "0 -30 -70", 110, 55)]
    public void A_row_or_column_of_widgets_is_centred_on_another_widget(UICenterHelper.Mode mode, bool all, string places, int length, float at)
    {
        // The middle of the sheet lies 100 to the right of its position, and 200 below it.
        var sheet = Box("Sheet", 200, 400, Pivot.TopLeft);
        sheet.Transform.LocalPosition = new(30, 40, 0);
        var row = new SceneObject("Row").Add<UICenterHelper>(helper => (helper.centerMode, helper.parent, helper.spans) = (mode, sheet, [10, 10]));
        SceneObject[] children = [Box("A", 100, 20, parent: row.Owner), Box("B", 50, 30, parent: row.Owner), Box("C", 80, 40, parent: row.Owner)];
        children[1].Active = all;
        Frames(1);
        var isRow = mode == UICenterHelper.Mode.horizatal;
        Assert.Equal(places, string.Join(' ', children.Select(child => isRow ? child.Transform.LocalPosition.X : child.Transform.LocalPosition.Y)));
        Assert.Equal(length, isRow ? row.totalWidth : row.totalHeight);
        Assert.Equal(isRow ? 130 + at : -160 + at, isRow ? row.Transform.LocalPosition.X : row.Transform.LocalPosition.Y);
        children[0].Get<Widget>()!.width += 40;
        Frames(1);
        // The first member is now 40 wider, so the row starts half of that further left. A column
        // is moved up and down only: its X stays 0 although the middle of the sheet is at 130.
        Assert.Equal(isRow ? 130 + at - 20 : 0, row.Transform.LocalPosition.X);
    }

    [Fact]
    public void Tabs_are_chosen_by_their_number()
    {
        var tabs = Make<UIToggleGroup>();
        tabs.m_toggles = [.. Enumerable.Range(0, 4).Select(i => new SceneObject($"{i}").Add<Toggle>(toggle => toggle.group = 5))];
        var chosen = new List<string>();
        tabs.Init(tab => chosen.Add(tab.Name));
        Frames(1);
        Assert.Equal(0u, tabs.value);
        tabs.value = 1;
        tabs.value = 2;
        // The list lacks "0", because the tab that is on from the start is not reported to the
        // callback.
        Assert.Equal((2u, "1 2"), (tabs.value, string.Join(' ', chosen)));
        Assert.Equal([false, false, true, false], tabs.m_toggles.Select(toggle => toggle.value));
    }

    [Theory]
    [InlineData(200, 10, 12)]
    [InlineData(5000, 1, 2)]
    public void A_wider_screen_has_room_for_more_items(int size, int inGrid, int inList)
    {
        UIBaseProcess.AdaptedAspect = 20 / 9f;
        var view = Make<Panel>();
        (view.clips, view.clipSize) = (true, new(1700, 500));
        view.Add<ScrollView>().movement = ScrollMovement.Horizontal;
        foreach (var count in (ReadOnlySpan<int>)[1, 20])
        {
            Assert.Equal(inGrid, Fit(grid => grid.Add<Grid>().cellWidth = size));
            Assert.Equal(inList, Fit(list => list.Add<WrapContent>().itemSize = size));

            // The grid or list has to be there before the adapter, which makes or removes items as
            // soon as it is added. Starting with 1 box or with 20 therefore ends in the same
            // count, without a frame in between.
            int Fit(Action<SceneObject> add)
            {
                var items = new SceneObject("Items", view.Owner);
                for (var i = 0; i < count; i++)
                    Box("Item", 100, 100, parent: items);
                add(items);
                items.Add<UIScrollViewAdapter>();
                Assert.All(items.Children, item => Assert.Equal("Item", item.Name));
                return items.Children.Count;
            }
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Copies_of_an_object_are_laid_out_in_rows_behind_it_once(bool isCopiedToo)
    {
        var parent = new SceneObject("Parent");
        var head = new SceneObject("Head", parent);
        head.Transform.LocalPosition = new(5, 5, 0);
        // On the head itself, the component is carried along by the copies. If those made copies
        // in turn, there would be more than six children, and the second frame gives them time to
        // do so.
        var align = isCopiedToo ? head.Add<AlignChildren>() : Make<AlignChildren>();
        (align.head, align.column, align.newCount, align.cellSize, align.cellGap) = (head.Transform, 3, 5, new(100, 50), new(10, 10));
        Frames(2);
        // The step is cell plus gap, 110 by 60, with three objects to a row. For i = 4 that gives
        // (5 + 110, 5 - 60) = (115, -55).
        Assert.Equal(Enumerable.Range(0, 6).Select(i => new Vector3(5 + 110 * (i % 3), 5 - 60 * (i / 3), 0)), parent.Children.Select(child => child.Transform.LocalPosition));
        Assert.Equal((null, 0u), (align.head, align.newCount));
    }

    [Fact]
    public void The_chat_rises_above_the_on_screen_keyboard()
    {
        AppFacade.Instance.StartUp(new SceneObject("Game"));
        Screen.Resize(3840, 2160);
        var covered = 800;
        HostBridge.Register(NativeInterface.DeviceClass, (method, _) => method == nameof(NativeInterface.External_GetKeyboardHeight) ? covered : null);
        var panel = new SceneObject("Chat").Transform;
        panel.LocalPosition = new(10, 20, 0);
        Make<Camera>().Add<EventCamera>();
        var field = Make<InputField>();
        field.Add<ChatViewAdaptMobileKeyBoard>().m_adaptTransform = panel;
        Frames(1);
        Assert.Equal(new(10, 20, 0), panel.LocalPosition);
        field.isSelected = true;
        Frames(1);
        // The 800 pixels covered on a screen 2160 high come out as 400 units, and X goes to 0.
        // Deselecting the field then restores the old place at once, without a frame.
        Assert.Equal(new(0, 400, 0), panel.LocalPosition);
        field.isSelected = false;
        Assert.Equal(new(10, 20, 0), panel.LocalPosition);
    }

    [Theory]
    [InlineData("chs", true)]
    [InlineData("en", false)]
    public void Only_Chinese_tabs_are_centred_by_their_width(string language, bool centred)
    {
        AppFacade.Instance.StartUp(new SceneObject("Game"));
        AppFacade.Instance.AddManager<ConfigDataManager>();
        using var lua = new LuaState();
        ConfigDataManager.Instance!.GetPreferences = () => (LuaTable)lua.Run($"return {{ language = '{language}' }}")[0]!;
        var label = Make<Label>();
        label.pivot = Pivot.Left;
        label.Owner.Add<UITabslotLabelHelper>(helper => (helper.mLabelObj, helper.mSpans) = ([label.Owner], [4]));
        // For "en" no UICenterHelper is found, so the pattern is matched against null and gives
        // false, and the label keeps its left pivot.
        Assert.Equal((centred, centred ? Pivot.Center : Pivot.Left), (label.Get<UICenterHelper>()?.spans is [4], label.pivot));
    }

    private static SceneObject Box(string name, int width, int height, Pivot pivot = Pivot.Center, SceneObject? parent = null) =>
        new SceneObject(name, parent).Add<Widget>(widget => (widget.width, widget.height, widget.pivot) = (width, height, pivot)).Owner;
}
