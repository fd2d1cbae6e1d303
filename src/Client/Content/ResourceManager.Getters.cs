using System.Numerics;
using System.Runtime.CompilerServices;
using Zvk.Client.Core;
using Zvk.Client.Stage;
using Zvk.Engine.Audio;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Widgets.Sprites;

namespace Zvk.Client.Content;

// Each kind of thing by the name that its users know, with its folder in front.
public sealed partial class ResourceManager
{
    public delegate void GetTextureAsyncCallback(Texture? texture);

    private const string InterfaceLayer = "UI";

    // An atlas is a component: its template is made once, and never wakes.
    private readonly ConditionalWeakTable<Template, SceneObject> _atlases = [];
    private SceneObject? _atlasPlace;

    /// <summary>Set by the manager's own template.</summary>
    public ShaderIndex? m_shaderIndex { get; set; }

    public AudioClip? GetAudioClip(string fileName) => GetResourceByType<AudioClip>(fileName);

    public Texture? GetTexture(string picName) => GetResourceByType<Texture>(picName);

    public void GetTextureAsync(string picName, GetTextureAsyncCallback callback, bool lockInput = false) =>
        GetResourceByTypeAsync<Texture>(picName, texture => callback(texture), lockInput);

    public Material? GetMaterial(string matName) => GetResourceByType<Material>(matName);

    public Atlas? GetUIAtlas(string atlasName)
    {
        if (GetResourceByType<Template>($"Dependencies/Atlas/{atlasName}") is not { } template)
            return null;
        _atlasPlace ??= new SceneObject("Atlases", Owner) { Active = false };
        return _atlases.GetValue(template, template => template.Instantiate(_atlasPlace)).Get<Atlas>();
    }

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

    /// <summary>So that none has to be read while something waits to be drawn.</summary>
    private void PreloadShaders()
    {
        foreach (var shader in m_shaderIndex?.m_shaders ?? [])
            GetResourceByType<Shader>(shader.m_path);
    }

    private static SceneObject? Show(SceneObject? effect)
    {
        GameUtility.SetParticleRenderSize(effect);
        GameUtility.CloseRenderShadow(effect);
        return effect;
    }

    private static SceneObject? ShowOnInterface(SceneObject? effect, int order, string layerName)
    {
        GameUtility.SetRenderLayer(effect, InterfaceLayer);
        GameUtility.SetRenderSorting(effect, layerName, order);
        GameUtility.SetParticleRenderSize(effect);
        return effect;
    }
}
