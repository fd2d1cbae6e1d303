/*
 * Packs a small skinned actor into test content and lets ResourceManager build it, to check bones
 * and blending from end to end. Mesh, clips and template are written first, because the template
 * refers to the other three by path. AddActorAnimation3D then puts the actor below a scene object,
 * and SyncAnimation starts one action after the other while Frames moves time on. The bone's
 * height shows how far the blend has come.
 */
using System.Numerics;
using Zvk.Client.Content;
using Zvk.Client.Stage.Figures;
using Zvk.Engine.Assets;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Tests.Client.Content;

namespace Zvk.Tests.Client.Stage;

/// <summary>An actor with bones, loaded from the files that the packer makes of its model.</summary>
public sealed class ActorModelTests : ContentTest
{
    private const string Model = "Animation/Monster/newt/Model/newt_base";

    [Fact]
    public void An_actor_with_bones_blends_from_one_action_into_the_next()
    {
        Add($"{Model}Mesh", AssetKind.Mesh, MeshFile.Write(new()
        {
            Vertices = [default, Vector3.UnitX, Vector3.UnitY],
            Triangles = [0, 2, 1],
            BoneWeights = [.. Enumerable.Repeat(new BoneWeights(0, 0, 0, 0, Vector4.UnitX), 3)],
            BindPoses = [Matrix4x4.Identity],
        }));
        // The rest clip has the tail at height 0 and the bite at 8, so the tail's Y divided by 8
        // is the share of the bite in the blend.
        Add($"{Model}Clips/newt_rest", AssetKind.Clip, "length: 9\nBones/Tail at.y: 0 0"u8.ToArray());
        Add($"{Model}Clips/newt_bite", AssetKind.Clip, "length: 1\nBones/Tail at.y: 0 8"u8.ToArray());
        Add(Model, AssetKind.Template, TemplateText.Parse("newt", $"""
            newt_base
              [ClipAnimation]
                Clips:
                  - {Model}Clips/newt_rest
                  - {Model}Clips/newt_bite
              [SkinnedMeshRenderer]
                Mesh: {Model}Mesh
                Bones:
                  - Bones/Tail
              Bones
                Tail
            """, static _ => null).Pack(), $"{Model}Mesh", $"{Model}Clips/newt_rest", $"{Model}Clips/newt_bite");
        var resources = Make<ResourceManager>();
        var picture = new SceneObject("ActorAnim");
        resources.AddActorAnimation3D(picture.Transform, "newt");

        var set = picture.Get<ActorAnimation3D>()!;
        var renderer = picture.GetBelow<SkinnedMeshRenderer>()!;
        set.SyncAnimation("newt_rest", 1);
        Frames(3);
        // The bite starts while the rest clip, 9 seconds long, is still playing, so there is a
        // pose to blend from.
        var playing = set.SyncAnimation("newt_bite", 2);
        Frames(1, seconds: 0.02f);
        // The renderer uses the bones of this actor, not those of the template that all newts share.
        Assert.Equal(renderer.Owner.Child("Bones/Tail")!.Transform, renderer.Bones[0]);
        // After 0.02 seconds the new clip must have a share between 3 / 8 = 0.375 and 3.5 / 8 =
        // 0.4375: neither a jump to the new pose nor a blend that hasn't begun.
        Assert.InRange(renderer.Bones[0]!.LocalPosition.Y, 3, 3.5f);
        Frames(1, seconds: 0.04f);
        Assert.Equal((8, "newt_bite"), (renderer.Bones[0]!.LocalPosition.Y, playing.GetName()));
        // Two frames of 0.02 and 0.04 seconds at speed 2 give (0.02 + 0.04) × 2 = 0.12, so the
        // clip's own time runs on from the start of the blend.
        Assert.Equal(0.12f, playing.GetTime(), 1e-4f);

        // No content was added for an eel. The call must come back without an exception and log
        // the path that it looked for.
        resources.AddActorAnimation3D(new SceneObject("other").Transform, "eel");
        Assert.Contains("Animation/Monster/eel/Model/eel_base", LoggedOf("Resource"));
    }
}
