using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Core.Objects;
using Zvk.Client.Core.Time;
using Zvk.Client.Scene;
using Zvk.Client.Stage.Editors;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Places;

/// <summary>A part on a stage. In edit mode it stays on the ground, shows its number in its name, and draws what helps authors.</summary>
public abstract class StagePartBase : Component
{
    private const string HelpBoxName = "HelpBox";
    private const string HelpLinesName = "HelpLines";

    /// <summary>The number of the part among those of its kind, from 1 on.</summary>
    public int id;

    /// <summary>The number of the door or the wave that it belongs to.</summary>
    public int logicID;

    /// <summary>The number that its name shows.</summary>
    protected int cacheID;
    protected string baseName = "";
    protected Transform? helpBox;
    protected SpriteRenderer? spRender;

    /// <summary>What <see cref="DrawHelpGizmos"/> draws with.</summary>
    protected HelpLines Help { get; private set; } = null!;

    protected virtual void InitForEdit() { }
    protected virtual void InitForGame() { }
    protected virtual void UpdateForEdit(float delta) { }
    protected virtual void UpdateForGame(float delta) { }

    /// <summary>Lines that show what belongs together. In edit mode only.</summary>
    protected virtual void DrawHelpGizmos() { }

    public void ReadNumbers(PlaceElement script) => (id, logicID) = (script.Loose<int>("ID"), script.Loose<int>("LogicID"));

    /// <summary>The settings of its kind, from their element in the stage file.</summary>
    public virtual void Read(PlaceElement script) { }

    /// <summary>Writes what <see cref="Read"/> reads.</summary>
    public virtual void Write(PlaceElement script) { }

    // The stage's file has been read by now.
    protected sealed override void BaseStart()
    {
        if (!GameGlobal.g_EditMode)
        {
            InitForGame();
            return;
        }
        // A copied part also has the helpers of its original.
        foreach (var help in Owner.Children.Where(static child => child.Name is HelpBoxName or HelpLinesName).ToArray())
            help.DestroyNow();
        helpBox = GameLogic.CreateHelpBox();
        helpBox?.Name = HelpBoxName;
        spRender = helpBox?.Owner.Get<SpriteRenderer>();
        helpBox?.Owner.SetParent(Owner);
        Help = new SceneObject(HelpLinesName, Owner).Add<HelpLines>();
        InitForEdit();
    }

    protected sealed override void BaseFrame()
    {
        var delta = GameTime.deltaTime;
        if (!GameGlobal.g_EditMode)
        {
            UpdateForGame(delta);
            return;
        }
        GameUtility.InitLocalPosition(helpBox, Transform);
        UpdateForEdit(delta);
        ShowNumber();
        Help.Begin();
        DrawHelpGizmos();
        Help.End();
    }

    /// <summary>
    /// Keeps the part on the ground, with a fixed rotation, and with a scale of 1 unless <paramref name="freeSize"/> is set.
    /// </summary>
    protected void KeepOnGround(Quaternion rotation, bool freeSize = false)
    {
        if (!freeSize)
            Transform.LocalScale = Vector3.One;
        Transform.LocalPosition = Transform.LocalPosition with { Y = 0 };
        Transform.LocalRotation = rotation;
    }

    protected void ShapeHelpBox(Vector3 scale, bool lying = false)
    {
        if (helpBox is not null)
            helpBox.LocalPose = new(Vector3.Zero, lying ? Angles.FromEuler(90, 0, 0) : Quaternion.Identity, scale);
    }

    protected void ColorHelpBox(Color color)
    {
        if (spRender is not null)
            spRender.Color = color;
    }

    private void ShowNumber()
    {
        if (logicID == cacheID)
            return;
        cacheID = logicID;
        baseName = Name.Split(',')[0];
        Name = cacheID == 0 ? baseName : $"{baseName},[{cacheID}]";
    }
}
