/*
 * Checks a puppet built in code from a small figure with three moves, and the manager that hands
 * out the rigs. The constructor starts the application with its managers, caches the puppet and
 * the rig template, and loads the puppet. The tests then order moves, voices or rigs, let frames
 * pass and look at the state.
 */
using Zvk.Client.Content;
using Zvk.Client.Core.Managers;
using Zvk.Client.Ui.Cartoons;
using Zvk.Engine.Assets;
using Zvk.Engine.Audio;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Puppets;
using Zvk.Engine.Templates;

namespace Zvk.Tests.Client.Ui;

/// <summary>A puppet with a move and a loop, and the rigs in which windows show puppets.</summary>
public class EmoteTests : GameTest
{
    private readonly EmoteSequencePlayer _puppet;

    public EmoteTests()
    {
        AppFacade.Instance.StartUp(new SceneObject("Game"));
        AppFacade.Instance.AddManager<ResourceManager>();
        AppFacade.Instance.AddManager<EmoteManager>();
        var figure = new Figure { Parts = [new("figure", -1, default)], Pieces = [], Sets = [], Moves = [Move("wave", false), Move("wave_offA", false), Move("wait", true)], Rate = 10, Box = default };
        // Put writes into the ResourceManager, which must exist by now, and the puppet must be
        // cached before LoadEmoteFile asks for it by its path.
        Put("Puppets/Crane", new Puppet("Crane", figure, [], Texture.White));
        Put("Rig", new Template(TemplateText.Parse("Rig", "Rig\n  [EmoteRender]", static _ => null), "Rig", static (_, _) => null));
        _puppet = new SceneObject("Crane").Add<EmoteSequencePlayer>(static puppet => puppet.m_loopLabel = "wait");
        _puppet.LoadEmoteFile("Puppets/Crane");
    }

    [Fact]
    public void A_puppet_returns_to_its_loop_when_a_move_has_ended()
    {
        Frames(2);
        Assert.Equal("wait", _puppet.Player!.Move);
        _puppet.PlayAnimation("wave");
        // A move has 4 frames at a rate of 10 and so takes 0.4 seconds: after 0.3 it still runs,
        // after 0.6 the loop is back.
        Frames(3, 0.1f);
        Assert.Equal("wave", _puppet.Player.Move);
        Frames(3, 0.1f);
        Assert.Equal("wait", _puppet.Player.Move);

        var lips = _puppet.Owner.GetBelow<LipSync>()!;
        _puppet.PlayAnimation("wave_offA");
        Assert.False(lips.Enabled);
        _puppet.PlayAnimation("wave");
        Assert.True(lips.Enabled);
    }

    [Fact]
    public void A_voice_can_go_on_after_a_pause_but_not_after_a_stop()
    {
        _puppet.PlayAudio(new AudioClip("voice", new float[8000], 1, 8000));
        Frames(3, 0.1f);
        _puppet.PauseAudio();
        // These 2 seconds are longer than the whole voice of 8000 / 8000 = 1 second, so the voice
        // can only go on if paused time doesn't count.
        Frames(20, 0.1f);
        _puppet.PlayAudio();
        Assert.True(_puppet.IsAudioPlaying());
        _puppet.StopAudio();
        _puppet.PlayAudio();
        Assert.False(_puppet.IsAudioPlaying());
    }

    [Fact]
    public void Rigs_stand_far_apart_and_each_takes_the_lowest_free_place()
    {
        var rigs = EmoteManager.Instance!;
        Assert.Null(rigs.CreateRender());
        var first = rigs.CreateRender("Rig")!;
        Assert.Equal([10000, 12000, 14000], [Height(first), Height(rigs.CreateRender("Rig")!), Height(rigs.CreateRender("Rig")!)]);
        rigs.DestroyRender(first);
        // Only the place at 10000 was freed, so the second rig goes on top, at 14000 + 2000.
        Assert.Equal([10000, 16000], [Height(rigs.CreateRender("Rig")!), Height(rigs.CreateRender("Rig")!)]);

        static float Height(EmoteRender rig) => rig.Transform.LocalPosition.Y;
    }

    private static FigureMove Move(string name, bool loop) => new() { Name = name, Frames = 4, Loop = loop, Keys = [[]], Shows = [] };

    private static void Put(string path, Asset asset) => ResourceManager.Instance!.CacheResource($"assetbundle/{path.ToLowerInvariant()}", null, asset);
}
