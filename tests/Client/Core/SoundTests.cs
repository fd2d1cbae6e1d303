/*
 * Checks which clips the sound manager plays, how loud and for how long. The constructor starts
 * the managers, sets the player's volumes and puts silent clips into the resource cache. The tests
 * then call the manager, run frames to let time pass, and compare Playing, a snapshot of the
 * active sources, with the expected names and volumes. The expected volumes are the player's
 * setting times 0.8, times a factor where a call gives one.
 */
using Zvk.Client.Content;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Sound;
using Zvk.Engine.Audio;
using Zvk.Engine.Objects;
using Zvk.Scripting;

namespace Zvk.Tests.Client.Core;

/// <summary>Plays silent clips of known lengths: what counts is which source plays what, and how loud.</summary>
public class SoundTests : GameTest
{
    private readonly SoundManager _sounds;

    public SoundTests()
    {
        var facade = AppFacade.Instance;
        facade.StartUp(new SceneObject("Game"));
        facade.AddManager<ResourceManager>();
        facade.AddManager<LuaManager>();
        facade.AddManager<GameEvent>();
        facade.AddManager<DataBindingManager>();
        facade.AddManager<SoundManager>();
        _sounds = SoundManager.Instance!;
        SetVolumes(1, 0.5f);
        Put("Audio/Knock", 1);
        Put("Audio/Step", 1);
        Put("Audio/Town", 1);
        Put("Audio/Music/Town", 100);
        Put("Audio/Music/Fight", 100);
        // Drops what the setup logged, so that a test can assert that its own calls log nothing.
        Logged.Clear();
    }

    /// <summary>
    /// Lists sources in the order of their components, not in the order they began to play, so a
    /// new track may stand before the one it replaces.
    /// </summary>
    private string[] Playing => [.. _sounds.Owner.Components.OfType<AudioSource>().Where(source => source.IsPlaying).Select(source => $"{source.Clip!.Name} {source.Volume:0.00}")];

    [Fact]
    public void The_same_sound_plays_only_once_a_frame_and_then_frees_its_source()
    {
        Assert.NotNull(_sounds.PlaySound("Knock"));
        Assert.Null(_sounds.PlaySound("Knock"));
        // A setting of 0.5 times 0.8 gives the 0.40 of Knock; the factor 0.5 of this call halves
        // that to 0.20.
        Assert.NotNull(_sounds.PlaySound("Step", 0.5f));
        Assert.Equal(["Audio/Knock 0.40", "Audio/Step 0.20"], Playing);
        Frames(1);
        Assert.NotNull(_sounds.PlaySound("Knock"));
        _sounds.StopSound("Step");
        Assert.Equal(["Audio/Knock 0.40", "Audio/Knock 0.40"], Playing);
        Frames(32);
        Assert.Empty(Playing);
        Assert.Empty(Logged);
    }

    [Theory]
    [InlineData(100, false)]
    [InlineData(128, true)]
    [InlineData(200, true)]
    public void A_sound_never_takes_the_place_of_a_more_important_one(int priority, bool plays)
    {
        // PlayClipData isn't held to one start a frame: all 24 clips play at once and occupy 24
        // sources. The next sound must then take over a source or be refused, as no 25th one is
        // added.
        for (var i = 0; i < 24; i++)
            _sounds.PlayClipData(_sounds.GetSoundClip("Knock"));
        var first = _sounds.Get<AudioSource>();
        // The larger number wins, and 128 is already enough to take over the first source, while
        // 100 gets null.
        Assert.Same(plays ? first : null, _sounds.PlaySound("Step", priority: priority));
        Assert.Equal(24, Playing.Length);
    }

    [Fact]
    public void Music_fades_from_one_track_into_the_next()
    {
        _sounds.PlayMusic("Town");
        Frames(30);
        Assert.Equal(["Audio/Music/Town 0.80"], Playing);
        // Asking for the track that already plays changes nothing; only the call for Fight starts
        // a fade.
        _sounds.PlayMusic("Town");
        _sounds.PlayMusic("Fight");
        // Ten frames are half of the fade: each track is at half of 0.80. After 22 frames it is
        // over and the old source has stopped.
        Frames(10);
        Assert.Equal(["Audio/Music/Fight 0.40", "Audio/Music/Town 0.40"], Playing);
        Frames(12);
        Assert.Equal(["Audio/Music/Fight 0.80"], Playing);

        // A special blow turns the music down, and then the player does.
        _sounds.ChangeMusicVolume(0.5f);
        Frames(120);
        Assert.Equal(["Audio/Music/Fight 0.40"], Playing);
        // The player's setting takes effect without a frame and replaces the earlier factor: 0.5
        // times 0.8 is 0.40. Were the factor still applied, it would be 0.20.
        SetVolumes(0.5f, 1);
        Assert.Equal(["Audio/Music/Fight 0.40"], Playing);

        _sounds.StopCurrentMusic();
        Frames(30);
        Assert.Empty(Playing);
        // Without music the name is the text "null", not a null reference.
        Assert.Equal("null", _sounds.GetCurrentMusic());
        // A sound may have the name of a track.
        Assert.Equal("Audio/Town", _sounds.GetSoundClip("Town")!.Name);
    }

    /// <summary>As when a cartoon begins: the music is stopped, and at the same moment that of its first scene begins.</summary>
    [Fact]
    public void Music_that_changes_twice_at_once_still_fades_into_the_next_track()
    {
        _sounds.PlayMusic("Town");
        Frames(30);
        _sounds.StopCurrentMusic();
        _sounds.PlayMusic("Fight");
        Frames(10);
        Assert.Equal(["Audio/Music/Fight 0.40", "Audio/Music/Town 0.40"], Playing);
        Frames(12);
        Assert.Equal(["Audio/Music/Fight 0.80"], Playing);
    }

    /// <summary>It begins at full volume and isn't repeated. The music after it plays in a loop, as always.</summary>
    [Fact]
    public void A_track_of_music_can_be_played_just_once()
    {
        _sounds.PlayMusic("Town");
        Frames(30);
        _sounds.PlayMusicOnce("Fight");
        Frames(10);
        Assert.Equal(["Audio/Music/Fight 0.80", "Audio/Music/Town 0.40"], Playing);
        // Volume 0 mutes the track but doesn't stop its source, so it is still listed, at 0.00.
        SetVolumes(0, 1);
        Frames(20);
        Assert.Equal(["Audio/Music/Fight 0.00"], Playing);
        // Together with the 30 frames before, this outlasts the 100 seconds of the clip, so a
        // track that is played once has ended.
        Frames(3000);
        Assert.Empty(Playing);
        _sounds.PlayMusic("Town");
        _sounds.PlayMusic("Fight");
        // Longer than the clip again, but this track loops and must still be playing.
        Frames(3100);
        Assert.Equal(["Audio/Music/Fight 0.00"], Playing);
    }

    [Fact]
    public void Sounds_of_a_list_follow_each_other()
    {
        _sounds.PlaySoundList("Knock");
        // A single name doesn't count as a running list.
        Assert.False(_sounds.IsSoundListPlaying());
        _sounds.PlaySoundList("Knock,Step");
        Assert.Equal(["Audio/Knock 0.40"], Playing);
        _sounds.PlaySoundList("");
        Assert.Equal(["Audio/Knock 0.40"], Playing);
        Frames(32);
        Assert.Equal(["Audio/Step 0.40"], Playing);
        Frames(32);
        Assert.False(_sounds.IsSoundListPlaying());
    }

    /// <summary>
    /// Passes the volumes as a Lua table, the form in which the manager takes its preferences. The
    /// invariant format matters: with a decimal comma, Lua would read "bgmVolume = 0,5" as 0
    /// followed by a separate item 5.
    /// </summary>
    private void SetVolumes(float music, float sounds) =>
        _sounds.SetData("config/gamePreferences", (LuaTable)LuaManager.Instance!.DoString(FormattableString.Invariant($"return {{ audioSetting = {{ bgmVolume = {music}, sfxVolume = {sounds} }} }}"))[0]!);

    /// <summary>
    /// The cache key is in lower case while the clip keeps the path as written, which is the name
    /// that Playing shows. At 8000 samples a second in one channel, the array's length sets the
    /// duration.
    /// </summary>
    private static void Put(string path, int seconds) =>
        ResourceManager.Instance!.CacheResource($"assetbundle/{path.ToLowerInvariant()}", null, new AudioClip(path, new float[8000 * seconds], 1, 8000));
}
