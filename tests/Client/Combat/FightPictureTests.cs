/*
 * Plays attacks on the loaded stage Quay_1 and photographs them through the game's own cameras.
 * The constructor switches those cameras off and points them at one shared texture, so a picture
 * exists only when Look renders them and keeps a cut-out in the list of moments. Tests join
 * actors, send an action command by name, then run frames and look in turn. Dispose joins the
 * moments into the sheet that a person judges; the asserts check only the log, the order of hits
 * and the number of box gizmos.
 */
using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Combat.Hits;
using Zvk.Client.Stage.Effects;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;

namespace Zvk.Tests.Client.Combat;

/// <summary>Pictures of blows on the quay, to be looked at. Each test leaves a sheet with several moments.</summary>
public sealed class FightPictureTests : StageTest
{
    private const int Width = 1280;
    private const int Height = 720;
    private const int InRow = 6;
    private const int Tobo = 1002;
    private const int Ilse = 1003;
    private const int Wren = 1004;
    private const int Moth = 2001;
    private const int Bell = 2003;

    /// <summary>
    /// Field initializers run in this order and before the base constructor, so the window is taken
    /// before the texture is made.
    /// </summary>
    private readonly Window _window = TestWindow.Take();
    private readonly RenderTexture _seen = new(Width, Height);
    private readonly List<Camera> _cameras;
    private readonly List<Picture> _moments = [];

    public FightPictureTests()
    {
        LoaderStage.InitLoader();
        LoaderStage.LoadGameStage("Quay_1");
        var cameras = GameLogic.CreateGameCamera()!;
        GameLogic.ConfigGameCame(cameras.Get<Camera>()!, LoaderStage.g_StageInfo.mCameraOffPos, LoaderStage.g_StageInfo.mCameraFov);
        // Look renders in list order onto the same texture, so cameras of greater depth must come
        // later to draw over the others.
        _cameras = [.. cameras.GetAllBelow<Camera>().OrderBy(static camera => camera.Depth)];
        // The cameras draw only when the test takes a picture.
        _cameras.ForEach(camera => (camera.TargetTexture, camera.Enabled) = (_seen, false));
    }

    public override void Dispose()
    {
        // A test can fail before its first picture, and Sheet reads the first moment, so an empty
        // list has to give null.
        TestPicture.Save(this, _moments.Count == 0 ? null : Sheet());
        base.Dispose();
        _window.Leave();
    }

    /// <summary>Blows to the right and to the left, with six pictures of each.</summary>
    [Fact]
    public void Blows_are_seen_where_they_land()
    {
        foreach (var (attacker, victim, action, at) in new[]
        {
            (Mira, Crab, "attack_1", 0.2f), (Tobo, Crab, "attack_3", 0.4f), (Ilse, Moth, "attack_1", 0.2f), (Wren, Moth, "attack_1", 0.2f),
            (Crab, Mira, "attack_1", 0.2667f), (Moth, Tobo, "attack_1", 0.4f), (Bell, Mira, "attack_1", 0.4667f),
        })
        {
            var (striker, target) = (Join(attacker), Join(victim));
            // Ids below Moth's 2001 attack from -1 and the rest from 1, with the victim on the
            // other side: Tobo (1002) gets -1, Moth 1.
            Place(striker, attacker < Moth ? -1 : 1);
            Place(target, attacker < Moth ? 1 : -1);
            Frames(2);
            striker.m_stateManager.SendActionCommand(action);
            // The cast drops the fraction and one frame is added: with a step of 1/30 s, 0.2667
            // becomes 8, then 9 frames.
            Frames((int)(at / Clock.FixedStep) + 1);
            // Pictures follow 1, 3, 5, 7, 11 and 17 frames later. Six waits match InRow, so each
            // blow fills one row of the sheet.
            foreach (var wait in (int[])[1, 2, 2, 2, 4, 6])
            {
                Frames(wait);
                Look(new(640, 400), 360, 300);
            }
            foreach (var actor in (ActorProcess[])[striker, target])
            {
                // The same ids join again in later rounds, so both actors leave the manager and
                // the scene before the next blow.
                Actors.RemoveActor(actor.GetUniqueID());
                actor.LogicTransform.Owner.DestroyNow();
            }
            EffectPoolManager.Instance!.ClearAllEffect();
        }
        Assert.Empty(Logged);
    }

    [Fact]
    public void Three_bullets_of_one_attack_hit_three_foes()
    {
        var ilse = Join(Ilse);
        var hit = new List<int>();
        // Takes the place of the damage calculation: it notes the seat that was hit and returns no
        // result.
        FightLuaLogic.Instance!.GetDamageResult = (_, _, _, seat, _) =>
        {
            hit.Add(seat);
            return null;
        };
        for (var seat = 1; seat <= 3; seat++)
            Join(Moth, seat);
        Frames(2);
        ilse.m_stateManager.SendActionCommand("kites");
        // The pictures are taken 17, 21, 28, 32, 35 and 38 frames after the command, and the hits
        // are checked after 44.
        foreach (var wait in (int[])[17, 4, 7, 4, 3, 3])
        {
            Frames(wait);
            Look(new(640, 360), Width, Height);
        }
        Frames(6);
        Assert.Equal([1, 2, 3], hit);
        Assert.Empty(Logged);
    }

    [Fact]
    public void Authors_can_see_the_boxes_that_hit_and_those_that_are_hit()
    {
        var (mira, crab) = (Join(Mira), Join(Crab));
        Place(mira, -1);
        Place(crab, 1);
        mira.m_stateManager.SendActionCommand("attack_1");
        // The list is copied first, because the loop adds components to the objects being
        // searched.
        foreach (var box in World.Roots.SelectMany(static root => root.GetAllBelow<BoxCollider>()).ToList())
        {
            if (box.Get<CombatAttackComponent>() is not null || box.Get<CombatInjureComponent>() is not null)
                box.Owner.GetOrAdd<BoxColliderGizmo>();
        }
        Frames(8);
        Look(new(640, 360), Width, Height);
        Assert.Equal(3, World.Roots.Sum(static root => root.GetAllBelow<BoxColliderGizmo>().Count));
    }

    /// <summary>
    /// The middle counts y from the top, but rows of pixels count from the bottom. For (640, 400)
    /// and 360 by 300, the cut starts at x = 460 and row 720 - 400 - 150 = 170. Nothing is clamped,
    /// so the rectangle must lie within the texture.
    /// </summary>
    private void Look(Vector2 middle, int width, int height)
    {
        _cameras.ForEach(static camera => camera.Render());
        var seen = _seen.Read();
        var cut = new Picture(width, height);
        for (var y = 0; y < height; y++)
        {
            for (var x = 0; x < width; x++)
                cut[x, y] = seen[(int)middle.X - width / 2 + x, Height - (int)middle.Y - height / 2 + y];
        }
        _moments.Add(cut);
    }

    /// <summary>Puts all pictures on one sheet, six in a row.</summary>
    private Picture Sheet()
    {
        // The first moment sets the size of every cell, so all pictures of one test must be
        // equally large.
        var (width, height) = (_moments[0].Width, _moments[0].Height);
        var rows = (_moments.Count + InRow - 1) / InRow;
        var sheet = new Picture(width * Math.Min(InRow, _moments.Count), height * rows);
        for (var i = 0; i < _moments.Count; i++)
        {
            // Row 0 is the lowest, so the first pictures go to the highest row. Of 42 pictures of
            // 360 by 300, number 7 lands at left 360, low 1500.
            var (left, low) = (i % InRow * width, (rows - 1 - i / InRow) * height);
            for (var y = 0; y < height; y++)
                _moments[i].Pixels.AsSpan(y * width, width).CopyTo(sheet.Pixels.AsSpan((low + y) * sheet.Width + left));
        }
        return sheet;
    }
}
