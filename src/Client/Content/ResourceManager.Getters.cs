using System.Numerics;
using System.Runtime.CompilerServices;
using Zvk.Client.Combat;
using Zvk.Client.Core.Objects;
using Zvk.Engine.Audio;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Sprites;

namespace Zvk.Client.Content;

// Each kind of thing by the name that its users know, with its folder in front.
public sealed partial class ResourceManager
{
    public delegate void GetTextureAsyncCallback(Texture? texture);

    private readonly ConditionalWeakTable<Template, Atlas> _atlases = [];
    private readonly ConditionalWeakTable<Template, WidgetFont> _fonts = [];

    /// <summary>Set by the manager's own template.</summary>
    public ShaderIndex? m_shaderIndex { get; set; }

    public AudioClip? GetAudioClip(string fileName) => GetResourceByType<AudioClip>(fileName);

    public Texture? GetTexture(string picName) => GetResourceByType<Texture>(picName);

    public void GetTextureAsync(string picName, GetTextureAsyncCallback callback, bool lockInput = false) =>
        GetResourceByTypeAsync<Texture>(picName, texture => callback(texture), lockInput);

    public Material? GetMaterial(string matName) => GetResourceByType<Material>(matName);

    /// <summary>One for each template, and on no object: once released, it lasts as long as a widget shows it.</summary>
    public Atlas? GetUIAtlas(string atlasName) =>
        GetResourceByType<Template>($"Dependencies/Atlas/{atlasName}") is { } template && template.Has(typeof(Atlas)) ? _atlases.GetValue(template, ReadAtlas) : null;

    /// <summary>A font made of pictures; like an atlas, one for each template.</summary>
    public WidgetFont? GetUIFont(string fontName, bool silent = false) =>
        GetResourceByType<Template>($"Dependencies/BMFont/{fontName}", silent) is { } template && template.Has(typeof(WidgetFont)) ? _fonts.GetValue(template, ReadFont) : null;

    public SceneObject? GetCartoonObject(string name) => InstantiateTemplate($"Effect/Cartoon/{name}", Vector3.Zero, Quaternion.Identity);

    public SceneObject? GetHookObject(string name) => InstantiateTemplate($"Effect/Hook/{name}", Vector3.Zero, Quaternion.Identity);

    public SceneObject? GetActorPreviewTemplate(string resName) => InstantiateTemplate($"Animation/Preview/{resName}", Vector3.Zero, Quaternion.Identity);

    public SceneObject? GetShowEffect(string name, Vector3 position, Quaternion rotation) => Show(InstantiateTemplate($"Effect/Show/{name}", position, rotation));

    public void GetShowEffectAsync(string name, Vector3 position, Quaternion rotation, Action<SceneObject?>? callback = null) =>
        InstantiateTemplateAsync($"Effect/Show/{name}", position, rotation, effect => callback?.Invoke(Show(effect)));

    public SceneObject? GetCommonEffect(string name, Vector3 position, Quaternion rotation) => InstantiateTemplate($"Effect/Common/{name}", position, rotation);

    public SceneObject? GetSceneEffect(string name, Vector3 position, Quaternion rotation) => Show(InstantiateTemplate($"Effect/Scene/{name}", position, rotation));

    public SceneObject? GetUIEffect(string name, Vector3 position, Quaternion rotation, int order, string layerName) =>
        ShowOnInterface(InstantiateTemplate($"Effect/UI/{name}", position, rotation), order, layerName);

    public void GetUIEffectAsync(string name, Vector3 position, Quaternion rotation, int order, string layerName, Action<SceneObject?>? callback = null) =>
        InstantiateTemplateAsync($"Effect/UI/{name}", position, rotation, effect => callback?.Invoke(ShowOnInterface(effect, order, layerName)));

    /// <summary>By the name in the shader index; null when it has none, or without a manager.</summary>
    public static Shader? FindShader(string shaderName) =>
        Instance is { } manager && manager.m_shaderIndex?.GetShaderPath(shaderName) is { } path ? manager.GetResourceByType<Shader>(path) : null;

    /// <summary>Reads all shaders now, so that none is read in the middle of a frame.</summary>
    private void PreloadShaders()
    {
        foreach (var shader in m_shaderIndex?.m_shaders ?? [])
            GetResourceByType<Shader>(shader.m_path);
    }

    private static Atlas ReadAtlas(Template template) =>
        Read<Atlas>(template, static made => new() { texture = made.texture, pixelSize = made.pixelSize, sprites = made.sprites });

    private static WidgetFont ReadFont(Template template) =>
        Read<WidgetFont>(template, static made => new() { dynamicFont = made.dynamicFont, atlas = made.atlas, size = made.size, characters = made.characters });

    /// <summary>What a template's component holds, on no object.</summary>
    private static T Read<T>(Template template, Func<T, T> copy) where T : Component
    {
        var place = new SceneObject("Content") { Active = false };
        var made = copy(template.Instantiate(place).GetBelow<T>(includeInactive: true)!);
        place.DestroyNow();
        return made;
    }

    private static SceneObject? Show(SceneObject? effect)
    {
        GameUtility.SetParticleRenderSize(effect);
        GameUtility.CloseRenderShadow(effect);
        return effect;
    }

    private static SceneObject? ShowOnInterface(SceneObject? effect, int order, string layerName)
    {
        GameUtility.SetRenderLayer(effect, GameLogic.g_LayerUINormal);
        GameUtility.SetRenderSorting(effect, layerName, order);
        GameUtility.SetParticleRenderSize(effect);
        return effect;
    }
}
