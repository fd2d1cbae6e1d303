using Zvk.Client.Combat;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Objects;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Places;

/// <summary>A model on the stage. Players can switch off those of a group other than 0.</summary>
public sealed class StageStatic : StagePartBase
{
    /// <summary>The suffix of the folder with the lighter models, which have the same names as the full ones.</summary>
    private const string LighterSuffix = "Low";

    public int group;
    public float animspeed = 1;

    /// <summary>The path with which files name the model's template; empty for none.</summary>
    public string assetResPath = "";
    public SceneObject? mBaseModel;

    private string _shownPath = "";

    /// <summary>Puts the model in place. It may be null.</summary>
    public void InitBaseObject(SceneObject? model)
    {
        mBaseModel = model;
        if (model is null)
            return;
        GameUtility.ChangeObjectLayer(model, LoaderScene.g_SceneObjMask);
        GameUtility.SetRenderLayer(model, GameLogic.g_LayerSceneMain);
        GameUtility.InitLocalPosition(model.Transform, Transform);
    }

    public void ChangeAnimSpeed() { }

    public override void Read(PlaceElement script)
    {
        assetResPath = script.Text("Path");
        group = script.Loose<int>("Group");
        animspeed = script.Loose<float>("AnimSpeed");
    }

    public override void Write(PlaceElement script) => script.Put("Path", assetResPath).Put("Group", group).Put("AnimSpeed", animspeed);

    protected override void InitForGame() => MakeModel();

    /// <summary>Hides the help box: the model itself shows where the part is.</summary>
    protected override void InitForEdit() => helpBox?.Owner.Active = false;

    /// <summary>Replaces the model when its author has chosen another one.</summary>
    protected override void UpdateForEdit(float delta)
    {
        if (_shownPath == assetResPath)
            return;
        _shownPath = assetResPath;
        mBaseModel.Alive()?.Destroy();
        mBaseModel = null;
        MakeModel();
    }

    private void MakeModel()
    {
        if (assetResPath == "")
            return;
        if (StoredPath.TemplateOf(assetResPath) is not { } template)
        {
            GameDebug.LogWarning("Loader", assetResPath);
            return;
        }
        if (LoaderScene.g_SceneLoadType != "" && template.LastIndexOf('/') is >= 0 and var end)
            template = template.Insert(end, LighterSuffix);
        InitBaseObject(LoaderScene.Make(template, Transform.Position, Transform.Rotation));
    }
}
