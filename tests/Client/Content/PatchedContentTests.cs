/*
 * Checks the way from content files to the screen: a picture and a text are added, the game is
 * started, and the drawn pixel and the translation are compared. The test first fills the built-in
 * content and then the patch. Show starts the game anew before it looks, so nothing remembered
 * from the last start can hide a change, and the colour tells which copy of the picture was
 * loaded.
 */
using System.Numerics;
using Zvk.Client.Content;
using Zvk.Engine.Assets;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Tests.Client.Content;

public sealed class PatchedContentTests : ContentTest
{
    private static readonly Color32 _ember = new(242, 145, 61);
    private static readonly Color32 _teal = new(18, 52, 59);
    private static readonly Color32 _plum = new(91, 55, 88);

    private readonly Window _window = TestWindow.Take();

    public override void Dispose()
    {
        base.Dispose();
        _window.Leave();
    }

    /// <summary>A template shows a picture that has a copy in the player's language. Then a patch changes that copy and the text.</summary>
    [Fact]
    public void Pictures_and_texts_come_from_the_newest_patch_in_the_players_language()
    {
        AddSign("UI/Sign", _ember);
        AddSign("UI/i18n/zh/Sign", _teal);
        Add("Window/Harbour", AssetKind.Template, TemplateText.Parse("Harbour", """
            Harbour
              [SpriteRenderer]
                Sprite: UI/Sign
            """, _ => null).Pack(), "UI/Sign");
        AddText("en", "Welcome");
        AddText("zh", "欢迎");
        Assert.Equal((_ember, "Welcome"), Show("en"));
        Assert.Equal((_teal, "欢迎"), Show("zh"));

        // From here on the files go into the patch and the built-in ones stay, which lets the lock
        // below bring teal back.
        Patching = true;
        AddSign("UI/i18n/zh/Sign", _plum);
        AddText("zh", "欢迎回来");
        Assert.Equal((_plum, "欢迎回来"), Show("zh"));
        // The lock has to outlast this manager, because Show clears the world and makes a new one
        // before it loads.
        ResourceManager.Instance!.PatchLocked = true;
        Assert.Equal((_teal, "欢迎"), Show("zh"));
        Assert.Empty(Logged);
    }

    /// <summary>Starts the game again, and returns the colour in the middle of the window and a text.</summary>
    private (Color32 Middle, string Text) Show(string language)
    {
        World.Clear();
        var resources = Make<ResourceManager>();
        var texts = Make<LocaleManager>();
        texts.Language = language;
        texts.ApplyLaunguage(language);
        new SceneObject("Camera").Add<Camera>(camera => camera.Orthographic = true).Transform.Position = new(0, 0, -10);
        resources.InstantiateTemplate("Window/Harbour", Vector3.Zero, Quaternion.Identity);
        Frames(1);
        // The sign stands at the origin, straight in front of the camera, so the middle pixel has
        // its colour.
        return (_window.Capture()[_window.Width / 2, _window.Height / 2], texts.GetString("Hello"));
    }

    private void AddSign(string path, Color32 color)
    {
        var picture = new Picture(100, 100);
        Array.Fill(picture.Pixels, color);
        Add(path, AssetKind.Texture, TextureFile.Write(picture));
    }

    private void AddText(string language, string text) => Add($"Data/Localization/localization_{language}", Translation("Hello", text));
}
