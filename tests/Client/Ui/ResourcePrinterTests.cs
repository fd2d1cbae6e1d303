/*
 * Writes amounts into the data binding and checks what a price label prints and what a resource
 * listener reports. Set changes a path, the listener on the same object hears of it, and the
 * printer turns stock and cost into markup for the label. This happens within the call of Set, so
 * no frames are run. Make has to add the label and the listener before the printer.
 */
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Ui;
using Zvk.Client.Ui.RichText;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Tests.Client.Ui;

public class ResourcePrinterTests : WindowTest
{
    private const string Coins = "zvk/resource/ResPlayerGold_0";

    private readonly SceneObject _place = new("Price");

    /// <summary>
    /// The value is a Lua expression, so numbers, tables and "nil" can be written as a script
    /// would.
    /// </summary>
    private static void Set(string path, string value) =>
        DataBindingManager.Instance!.SetData(path, LuaManager.Instance!.DoString($"return {value}")[0]);

    [Fact]
    public void A_price_turns_red_while_the_player_cant_pay()
    {
        Set(Coins, "50");
        var printer = Make();
        printer.SetResource(ResourceType.ResPlayerGold, 0, 100);
        const string icon = "<img src='ResIcon_s.ResPlayerGold_0'/>";
        Assert.Equal($"{icon}&nbsp;<font color=#fd5454>100</font>", Printed);
        // An amount equal to the cost is enough, and a Lua float counts like a whole number.
        Set(Coins, "100.0");
        Assert.Equal($"{icon}&nbsp;100", Printed);
        // From here on the stock is coloured instead of the cost: 99 of 100 is red, 3 of 3 is not.
        // A path without data counts as a stock of 0.
        printer.SetAutoColor(true, colorStock: true);
        printer.SetFormat("{icon}{stock}/{cost}");
        Set(Coins, "99");
        Assert.Equal($"{icon}<font color=#fd5454>99</font>/100", Printed);
        printer.SetResource(ResourceType.ResItem, 101, 3); // The player has none.
        Assert.Equal("<img src='ResIcon_s.ResItem_101'/><font color=#fd5454>0</font>/3", Printed);
        Set("zvk/item/101", "{ id = 101, count = 3 }");
        Assert.Equal("<img src='ResIcon_s.ResItem_101'/>3/3", Printed);
        Set("zvk/item/101", "nil"); // The last ones are used up.
        Assert.Equal("<img src='ResIcon_s.ResItem_101'/><font color=#fd5454>0</font>/3", Printed);
    }

    [Fact]
    public void A_resource_listener_hears_only_of_the_resource_it_was_set_to()
    {
        var printer = Make();
        var heard = new List<string>();
        var listener = _place.Get<ResourceChangeListener>()!;
        // Kept in a variable because RemoveListener needs the same delegate again.
        ResourceChangeListener.OnResourceChangedCallback hear = (type, id, count) => heard.Add($"{type} {id} {count}");
        listener.AddListener(hear, autoTrigger: true);
        printer.SetResource(ResourceType.ResPlayerGold, 0, 1);
        listener.SetResource(ResourceType.ResItem, 101);
        Set(Coins, "5");
        Set("zvk/item/101", "{ id = 101, count = 3 }");
        Set("zvk/item/101", "{ id = 102, count = 4 }");
        listener.RemoveListener(hear);
        Set("zvk/item/101", "{ id = 101, count = 5 }");
        // The first two entries come from setting a resource, which reports its current count at
        // once. The coins are no longer listened to when they change, the table with id 102 does
        // not match the path of item 101, and the last change comes after the listener was
        // removed.
        Assert.Equal(["ResPlayerGold 0 0", "ResItem 101 0", "ResItem 101 3"], heard);
        listener.SetResource(ResourceType.ResNone, 0);
        // Setting ResNone also gives up the binding of the former path.
        Assert.False(DataBindingManager.Instance!.IsBinded("zvk/item/101"));
    }

    private string Printed => _place.Get<UIHtmlLabel>()!.text;

    private ResourcePrinter Make()
    {
        _place.Add<UIHtmlLabel>();
        _place.Add<ResourceChangeListener>();
        return _place.Add<ResourcePrinter>();
    }
}
