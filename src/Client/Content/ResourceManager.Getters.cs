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

// Gets each type of asset by its short name, to which the folder is added here.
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

    /// <summary>
    /// The atlas of a template, always the same one. It belongs to no object: after a release it lasts as long as a widget shows it.
    /// </summary>
    public Atlas? GetUIAtlas(string atlasName) =>
        GetResourceByType<Template>($"Dependencies/Atlas/{atlasName}") is { } template && template.Has(typeof(Atlas)) ? _atlases.GetValue(template, ReadAtlas) : null;

    /// <summary>A bitmap font. Like an atlas, it is always the same one for a template.</summary>
    public WidgetFont? GetUIFont(string fontName, bool silent = false) =>
        GetResourceByType<Template>($"Dependencies/BMFont/{fontName}", silent) is { } template && template.Has(typeof(WidgetFont)) ? _fonts.GetValue(template, ReadFont) : null;

    public SceneObject? GetCartoonObject(string name) => InstantiateTemplate($"Effect/Cartoon/{name}", Vector3.Zero, Quaternion.Identity);

    public SceneObject? GetHookObject(string name) => InstantiateTemplate($"Effect/Hook/{name}", Vector3.Zero, Quaternion.Identity);

    public SceneObject? GetActorPreviewTemplate(string resName) => InstantiateTemplate($"Animation/Preview/{resName}", Vector3.Zero, Quaternion.Identity);

    public SceneObject? GetShowEffect(string name, Vector3 position, Quaternion rotation) => InstantiateTemplate($"Effect/Show/{name}", position, rotation);

    public void GetShowEffectAsync(string name, Vector3 position, Quaternion rotation, Action<SceneObject?>? callback = null) =>
        InstantiateTemplateAsync($"Effect/Show/{name}", position, rotation, effect => callback?.Invoke(effect));

    public SceneObject? GetCommonEffect(string name, Vector3 position, Quaternion rotation) => InstantiateTemplate($"Effect/Common/{name}", position, rotation);

    public SceneObject? GetSceneEffect(string name, Vector3 position, Quaternion rotation) => InstantiateTemplate($"Effect/Scene/{name}", position, rotation);

    public SceneObject? GetUIEffect(string name, Vector3 position, Quaternion rotation, int order, string layerName) =>
        ShowOnInterface(InstantiateTemplate($"Effect/UI/{name}", position, rotation), order, layerName);

    public void GetUIEffectAsync(string name, Vector3 position, Quaternion rotation, int order, string layerName, Action<SceneObject?>? callback = null) =>
        InstantiateTemplateAsync($"Effect/UI/{name}", position, rotation, effect =>
        {
            ShowOnInterface(effect, order, layerName);
            callback?.Invoke(effect);
        });

    /// <summary>Finds a shader by its name in the shader index. Null when it has none, or without a manager.</summary>
    public static Shader? FindShader(string shaderName) =>
        Instance is { } manager && manager.m_shaderIndex?.GetShaderPath(shaderName) is { } path ? manager.GetResourceByType<Shader>(path) : null;

    /// <summary>Reads all shaders now, so that none is read in the middle of a frame.</summary>
    private void PreloadShaders()
    {
        foreach (var shader in m_shaderIndex?.m_shaders ?? [])
            GetResourceByType<Shader>(shader.m_path);
    }

    private static Atlas ReadAtlas(Template template) =>
        Read<Atlas>(template, static component => new() { texture = component.texture, pixelSize = component.pixelSize, sprites = component.sprites });

    private static WidgetFont ReadFont(Template template) =>
        Read<WidgetFont>(template, static component => new() { dynamicFont = component.dynamicFont, atlas = component.atlas, size = component.size, characters = component.characters });

    /// <summary>Copies the data of a template's component into one that belongs to no object.</summary>
    private static T Read<T>(Template template, Func<T, T> copy) where T : Component
    {
        var holder = new SceneObject("Content") { Active = false };
        var component = copy(template.Instantiate(holder).GetBelow<T>(includeInactive: true)!);
        holder.DestroyNow();
        return component;
    }

    private static SceneObject? ShowOnInterface(SceneObject? effect, int order, string layerName)
    {
        GameUtility.SetRenderLayer(effect, GameLogic.g_LayerUINormal);
        GameUtility.SetRenderSorting(effect, layerName, order);
        return effect;
    }
}
