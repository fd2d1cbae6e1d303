using System.Numerics;
using Zvk.Client.Combat;

namespace Zvk.Client.Stage.Places;

/// <summary>Where a wave of monsters appears, and who is part of it. It is up to scripts to start it.</summary>
public sealed class StageMonsterWave : StagePartBase
{
    public int waveNum;
    public int monsterID;
    public int count = 1;

    /// <summary>The side of the square in which they appear.</summary>
    public float range = 3;
    public bool bornAnim;
    public MonsterIdentity identity;
    public StageActorHelp? mActorHelp;

    public override void Read(PlaceElement script)
    {
        waveNum = logicID;
        monsterID = script.Loose<int>("MonsterID");
        count = script.Loose<int>("Count");
        range = script.Loose<float>("Range");
        bornAnim = script.Loose<bool>("BornAnim");
        identity = (MonsterIdentity)script.Loose<int>("Identity");
    }

    public override void Write(PlaceElement script) => script
        .Put("MonsterID", monsterID).Put("Count", count).Put("Range", range).Put("BornAnim", bornAnim).Put("Identity", (int)identity);

    protected override void InitForEdit()
    {
        ColorHelpBox(new(1, 0, 1, 0.4f));
        mActorHelp = Add<StageActorHelp>();
    }

    protected override void UpdateForEdit(float delta)
    {
        logicID = waveNum;
        KeepOnGround(GameDefine.LEFT);
        ShapeHelpBox(new(range, range, 1), lying: true);
    }

    protected override void DrawHelpGizmos()
    {
        Help.Color = new(1, 0, 1);
        Help.Box(Transform.Position + new Vector3(0, 0.05f, 0), new(range, 0.1f, range));
    }
}
