/*
 * Checks that texts and picture paths follow the language in the game preferences, and what is
 * left when a file of texts is damaged or missing. Choose sets the language through the data
 * table, as a Lua value, and the locale manager has to notice the change by itself.
 */
using Zvk.Client.Content;
using Zvk.Client.Core.Data;
using Zvk.Scripting;

namespace Zvk.Tests.Client.Content;

public sealed class LocaleTests : ContentTest
{
    private readonly LuaState _lua = new();

    public override void Dispose()
    {
        base.Dispose();
        _lua.Dispose();
    }

    [Fact]
    public void Texts_and_pictures_follow_the_chosen_language()
    {
        // The doubled braces come out of the formatting as {}. "Cut" claims 100 bytes but has 4,
        // and gives those 4.
        Add("Data/Localization/localization_en", [.. Translation("Hello", "Hello, {0}{{}}"), .. Translation("Cut", "half", 100)]);
        Add("Data/Localization/localization_zh", [.. Translation("Language", "中文"), .. Translation("Hello", "你好，{0}")]);
        Make<ResourceManager>();
        var table = Make<DataBindingManager>();
        var texts = Make<LocaleManager>();
        // No language is chosen yet, so the path stays as it is.
        Assert.Equal("UI/Logo", texts.GetSubstitutePath("UI/Logo"));

        Choose("en");
        Assert.Equal("Hello, Mira{}", texts.GetStringFormat("Hello", "Mira"));
        Assert.Equal("half", texts.GetString("Cut"));
        Assert.Equal(("UI/i18n/en/Logo", "i18n/en/Logo"), (texts.GetSubstitutePath("UI/Logo"), texts.GetSubstitutePath("Logo")));
        Choose("zh");
        Assert.Equal("你好，Mira", texts.GetStringFormat("Hello", "Mira"));
        Assert.Empty(Logged);

        Assert.Equal(" Hello", texts.GetString(" Hello"));
        Choose("fr"); // There are no French texts, so those before stay.
        Assert.True(texts.IsExist("Hello"));
        // A language is shown by its own text for "Language". The English file has none, so its
        // code stands in.
        Assert.Equal(new() { ["en"] = "en", ["zh"] = "中文" }, texts.GetLanguages());
        Assert.Contains("localization data for language fr not found", Logged[^1], StringComparison.Ordinal);

        void Choose(string language) => table.SetData("config/gamePreferences", _lua.Run($"return {{ language = '{language}' }}")[0]);
    }

    [Fact]
    public void A_damaged_file_of_texts_gives_those_before_the_damage()
    {
        // The length of -1 makes B unreadable. A was read before it and stays, C comes after it
        // and is not reached.
        Add("Data/Localization/localization_en", [.. Translation("A", "a"), .. Translation("B", "b", -1), .. Translation("C", "c")]);
        Make<ResourceManager>();
        var texts = Make<LocaleManager>();
        Assert.ThrowsAny<ArgumentException>(() => texts.ApplyLaunguage("en"));
        Assert.True(texts.IsExist("A"));
        Assert.False(texts.IsExist("C"));
    }
}
