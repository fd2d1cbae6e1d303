using Zvk.Client.Combat;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Objects;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Places;

/// <summary>A model that stands about. Players can do without those of a group other than 0.</summary>
public sealed class StageStatic : StagePartBase
{
    /// <summary>Lighter models lie in a folder beside that of the full ones, under the same name.</summary>
    private const string LighterFolder = "Low";

    public int group;
    public float animspeed = 1;

    /// <summary>The model's template as files name it; empty for none.</summary>
    public string assetResPath = "";
    public SceneObject? mBaseModel;

    private string _shownPath = "";

    /// <summary>Takes the model to its place, if there is one.</summary>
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

    /// <summary>Authors see each model they choose.</summary>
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
            template = template.Insert(end, LighterFolder);
        InitBaseObject(LoaderScene.Make(template, Transform.Position, Transform.Rotation));
    }
}
