using Zvk.Client.Combat;
using Zvk.Client.Content;
using Zvk.Client.Core.Objects;
using Zvk.Client.Scene;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Particles;
using Zvk.Engine.Templates;
using Zvk.Widgets;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Sprites;

namespace Zvk.Client.Ui.Cartoons;

// Builds the overlay and the scene of a clip. Parts that the overlay's template lacks are skipped.
public sealed partial class CartoonClip
{
    /// <summary>The depth of a cartoon's panels: above all windows, below the game's own messages.</summary>
    private const int RootDepth = 9000;
    private const int SceneDepth = RootDepth + 10;
    private const int LabelDepth = RootDepth + 20;

    private const string ScenePlace = "WindowSize/Template";

    private SceneObject? _speech;
    private SpriteWidget? _speakerSign;
    private SpriteWidget? _cover;
    private Label? _label;
    private Panel? _labelPanel;
    private Panel? _scenePanel;
    private SceneObject? _overlay;

    private void BuildOverlay()
    {
        if (ResourceManager.Instance?.GetCartoonObject("CartoonTemplate") is not { } overlay)
            return;
        _overlay = overlay;
        GameUtility.InitLocalPosition(overlay.Transform, Transform);
        if (GameGlobal.g_EditMode)
            Hide("LabelPanel/Danmu");
        _labelPanel = Part("LabelPanel")?.Get<Panel>();
        _cover = Part("LabelPanel/FadeBlack")?.Get<SpriteWidget>();
        _label = Part("LabelPanel/Label")?.Get<Label>();
        _speech = Part("LabelPanel/Talk/TitleBG");
        _speakerSign = Part("LabelPanel/Talk/TitleBG/ActorName")?.Get<SpriteWidget>();
        _label?.text = "";
        if (Part("BtnController") is { } keys)
            UIWindowHelp.BindKeyEvent(keys, (_, _) => SkipClip());
        if (Part("RIGHT/BtnSkipLarge") is { } large)
            UIWindowHelp.BindButtonEvent(large, _ => SkipClip());
        foreach (var name in (ReadOnlySpan<string>)["RIGHT/BtnSkipSmall", "BtnSkipTalk"])
        {
            if (Part(name) is { } small)
                UIWindowHelp.BindButtonEvent(small, _ => SkipLine());
        }

        SetDepth(overlay.Get<Panel>(), RootDepth);
        SetDepth(Owner.Child("Todo")?.Get<Panel>(), RootDepth + 1);
        _scenePanel = overlay.Child(ScenePlace)?.Get<Panel>();
        SetDepth(_scenePanel, SceneDepth);
        SetDepth(_labelPanel, LabelDepth);
        GameGlobal.Instance?.AssignCameraRenderTexture(_scenePanel?.Owner.GetBelow<Camera>());
    }

    private void BuildScene(Template template)
    {
        Tutorial.Broadcast("start" + template.Name);
        Owner.Child("Todo")?.Active = false;
        if (_scenePanel is not { } panel)
            return;
        // Gets its parent only now, so that it keeps its size in the world.
        var scene = template.Instantiate(panel.Transform.Position, panel.Transform.Rotation);
        scene.Name = template.Name;
        scene.SetParent(panel.Owner);
        Activate(scene);
        GameUtility.SetRenderSorting(scene, "", SceneDepth - 1);

        m_EmoteActor = Owner.GetBelow<EmoteActor>();
        m_EmoteActor?.InitAnim();
        foreach (var attacher in Owner.GetAllBelow<EffectAttacher>())
        {
            attacher.SetInCartoon();
            attacher.UpdateInCartoon(0);
            _attachers.Add(attacher);
        }
        if (scene.Child("Camera")?.Get<Camera>() is { } camera)
            SetUpCameras(camera, scene);
        else
            GameUtility.SetRenderLayer(scene, GameLogic.g_LayerUINormal);
        if (!GameGlobal.g_EditMode)
            SetData("CartoonName", template.Name);
    }

    /// <summary>Sets up the cameras: the scene is drawn first, then the subtitles, then the interface with the buttons.</summary>
    private void SetUpCameras(Camera camera, SceneObject scene)
    {
        var depth = UIBaseProcess.Instance?.GetCamera()?.Depth ?? 0;
        if (_labelPanel is { } labels)
        {
            var front = Layers.Find(GameLogic.g_LayerParticleForward);
            GameUtility.ChangeObjectLayer(labels.Owner, front);
            if (labels.Owner.Child("CameraLabel")?.Get<Camera>() is { } labelCamera)
                (labelCamera.CullingMask, labelCamera.Enabled, labelCamera.Depth) = (1 << front, true, depth - 1);
        }
        GameUtility.SetRenderLayer(scene, GameLogic.g_LayerParticleBack);
        (camera.CullingMask, camera.Enabled, camera.Depth) = (1 << Layers.Find(GameLogic.g_LayerParticleBack), true, depth - 3);
        camera.Clear = ClearKind.Depth;
        GameGlobal.Instance?.AssignCameraRenderTexture(camera);
        // As wide as the widest screen. The half turn shows its back, so its children have to be turned as well.
        if (scene.Child("BG")?.Transform is { } background)
            (background.LocalPosition, background.LocalEuler, background.LocalScale) = (default, new(0, 180, 0), new(4.45f, 2.01f, 1));
    }

    /// <summary>
    /// Chooses where the text shows: in a speech bubble if the clip waits for taps, otherwise in a line below the picture.
    /// </summary>
    private void ShowTalk()
    {
        if (!IsBlock())
        {
            Hide("LabelPanel/Talk");
            Hide("BtnSkipTalk");
            return;
        }
        _label = Part("LabelPanel/Talk/TitleBG/LabelTalk")?.Get<Label>();
        _speakerSign?.Owner.Active = false;
        _speech?.Active = false;
    }

    private static void Activate(SceneObject part)
    {
        foreach (var child in part.Children.ToArray())
            Activate(child);
        part.Active = true;
    }

    private SceneObject? Part(string path) => _overlay?.Child($"{ScenePlace}/{path}");

    private void Hide(string path) => Part(path)?.Active = false;

    private static void SetDepth(Panel? panel, int depth)
    {
        if (panel is not null)
            (panel.depth, panel.sortingOrder) = (depth, depth);
    }
}
