using Zvk.Client.Combat;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Objects;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Places;

/// <summary>A model that stands about. Players can do without those of a group other than 0.</summary>
public sealed class StageStatic : StagePartBase
{
    public int group;
    public float animspeed = 1;

    /// <summary>The model's template as files name it; empty for none.</summary>
    public string assetResPath = "";
    public SceneObject? mBaseModel;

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

    /// <summary>Lighter models lie in a folder beside that of the full ones, under the same name.</summary>
    public static string LighterPath(string template) =>
        template.LastIndexOf('/') is >= 0 and var end ? template.Insert(end, LoaderScene.LowFolder) : template;

    public override void Read(PlaceElement script)
    {
        assetResPath = script.Text("Path");
        group = script.Loose<int>("Group");
        animspeed = script.Loose<float>("AnimSpeed");
    }

    protected override void InitForGame()
    {
        if (assetResPath == "")
            return;
        if (StoredPath.TemplateOf(assetResPath) is { } template)
            InitBaseObject(LoaderScene.Make(LoaderScene.g_SceneLoadType == "" ? template : LighterPath(template), Transform.Position, Transform.Rotation));
        else
            GameDebug.LogWarning("Loader", assetResPath);
    }
}
