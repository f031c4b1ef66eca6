/*
 * Checks which sounds the sound manager starts, stops and renames, and how it keeps volumes, using
 * real banks on a client without a window. Start creates the stage camera and the client, and
 * returns when the manager has found the camera. After that, sounds only progress through Frame,
 * which runs a frame and then updates the manager and the speakers. FramesUntil waits for loading
 * while the client's time stands still, and Pass lets time go by, so time limits can be tested
 * exactly.
 */
using System.Runtime.CompilerServices;
using Engine;
using Engine.Audio;
using Engine.Scenes;

namespace Game.Tests;

/// <summary>Uses the sounds of the sample world.</summary>
public sealed class SoundManagerTests
{
    /// <summary>
    /// The manager takes short names like this one as well as full paths that start with "event:/".
    /// </summary>
    const string Steps = "movement/run_grass";
    const string Wind = "event:/ambience/meadow_day";
    const string Jig = "event:/new_QZ/BGM/box_jig";

    static readonly SceneObject owner = new("owner");
    /// <summary>
    /// Start makes this the model of the player's character, so its sounds use the chosen voice.
    /// </summary>
    static readonly SceneObject player = new("player");

    static SoundManager Sounds => SoundManager.Instance;

    [Fact]
    public void SoundsOfTheClient_AreInTheBanks() => FreshClient.Run(static () =>
    {
        Start();
        string[] voices = ["hurt", "death", "yawn", "talk_ingame", "gost", "talk"];
        var names = typeof(SoundEvent).GetFields().Select(field => (string)field.GetValue(null)!)
            .Concat(voices.Select(voice => "new_QZ/character_vo/" + voice))
            .Concat(["/new_QZ/UI/reconnect_to_loop", "/new_QZ/UI/reconnect_well", "Play_BGM_Danger", "Stop_BGM_Danger"]);
        foreach (string name in names)
        {
            var sound = Sounds.PlaySound(name, owner, 1);
            Assert.True(sound != null, $"{name} is in no bank");
            // A sound that was found may still be loading, so it only plays some frames later.
            FramesUntil(() => sound.State() == PlaybackState.Playing);
            sound.Stop(StopMode.Immediate);
        }
        // An unknown name only gives null. It logs no error, as the next line proves.
        Assert.Null(Sounds.PlaySound("unknown", owner, 1));
        Assert.Empty(Headless.Errors);
    });

    [Fact]
    public void PlayType_DeterminesWhichSoundsAreStopped() => FreshClient.Run(static () =>
    {
        Start();
        var other = new SceneObject("other");
        (SoundPlayType Type, bool Starts, bool StopsOwn, bool StopsOther)[] cases =
        [
            (SoundPlayType.mutual, true, false, false),
            (SoundPlayType.exclusion, true, true, false),
            (SoundPlayType.exclusionAll, true, true, true),
            (SoundPlayType.hold, false, false, false),
            (SoundPlayType.holdAll, false, false, false),
        ];
        foreach (var (type, starts, stopsOwn, stopsOther) in cases)
        {
            var sounds = new[] { owner, other }.Select(soundOwner => Sounds.PlaySound(Steps, soundOwner, 1)!).ToArray();
            FramesUntil(() => sounds.All(sound => sound.State() == PlaybackState.Playing));
            Assert.Equal(starts, Sounds.Play(SoundType.effect, type, Steps, owner, parameter: 0) != null);
            Assert.Equal([stopsOwn, stopsOther], sounds.Select(sound => sound.State() != PlaybackState.Playing));
            Sounds.StopAllSounds(StopMode.Immediate);
            // Stopped sounds stay listed for a while. The next case needs an owner without sounds.
            Pass(6);
            Assert.Null(Sounds.GetEventInstanceDic(owner));
        }
        // Nothing plays any more, so even hold starts a sound. Without an owner, nothing starts.
        Assert.NotNull(Sounds.Play(SoundType.effect, SoundPlayType.hold, Steps, owner, parameter: 0));
        Assert.Null(Sounds.Play(SoundType.effect, SoundPlayType.exclusion, Steps, null, parameter: 0));
    });

    /// <summary>The list is the table Ressound_whitename. It contains the wind, but not the jig.</summary>
    [Fact]
    public void LongSounds_AreStoppedExceptMusicAndListedLoops() => FreshClient.Run(static () =>
    {
        Start();
        var music = Sounds.PlayBGM(SoundEvent.BGMWorld)!;
        var jig = Sounds.PlaySound(Jig, owner, 1)!;
        var wind = Sounds.PlaySound(Wind, owner, 1)!;
        var fight = Sounds.PlaySound("Play_BGM_Danger", owner, 1)!;
        FramesUntil(() => new[] { music, wind, fight }.All(static sound => sound.State() == PlaybackState.Playing));
        Pass(9);
        // The jig still plays after 9 seconds and is gone after about 16, so the time limit lies
        // in between.
        Assert.True(Sounds.BPlaying(owner, Jig));
        Pass(7);
        Assert.True(jig.bDestroy);
        // The fight music was started like an ordinary sound with an owner, but it is spared too.
        Assert.All([music, wind, fight], static sound => Assert.Equal(PlaybackState.Playing, sound.State()));

        // Sounds fade out when their owner is gone.
        owner.DestroyNow();
        Pass(10);
        Assert.True(wind.bDestroy);
        // The music was started without an owner, so it outlives this one.
        Assert.Equal(PlaybackState.Playing, music.State());
    });

    [Fact]
    public void SixthPieceOfMusic_IsNotPlayed() => FreshClient.Run(static () =>
    {
        Start();
        string[] names =
        [
            SoundEvent.BGMHome, SoundEvent.BGMWorld, SoundEvent.BGMCamp, SoundEvent.BGMRoguelike, SoundEvent.BGMRoguelikeBoss,
        ];
        var music = names.Select(name => Sounds.PlayBGM(name)!).ToArray();
        // These five pieces reach the limit for music that plays at the same time.
        FramesUntil(() => music.All(sound => sound.State() == PlaybackState.Playing));
        Assert.Null(Sounds.PlayBGM(SoundEvent.BGMRoguelikeFight));
        Assert.Contains("BGM", Assert.Single(Headless.Errors));
        Sounds.StopAllBGM(StopMode.AllowFadeout);
        // The old pieces may still fade out here, but they no longer count towards the limit.
        Assert.NotNull(Sounds.PlayBGM(SoundEvent.BGMRoguelikeFight));
    });

    [Fact]
    public void ThePlayersCharacter_UsesTheChosenVoice() => FreshClient.Run(static () =>
    {
        Start();
        Assert.Equal("halvek/hurt", Sounds.PlaySound("halvek/hurt", owner, 1)!.eventName);
        Assert.True(Sounds.IsRoleTalkSound("halvek/talk_LP", out string voice));
        // The voice's name isn't just the old name with another prefix: talk_LP becomes
        // talk_ingame.
        Assert.Equal("new_QZ/character_vo/talk_ingame", voice);
        Assert.False(Sounds.IsRoleTalkSound("halvek/equip_item", out _));
        Assert.False(Sounds.IsRoleTalkSound("creatures/hurt", out _));
        GameApp.Instance.GameData.mRoleSoundName = 3;
        var child = new SceneObject("child", player.Transform);
        // The chosen voice also applies to objects below the player's. The first assertion shows
        // that other owners keep the original name.
        foreach (var soundOwner in new[] { player, child })
            Assert.Equal("new_QZ/character_vo/hurt", Sounds.PlaySound("halvek/hurt", soundOwner, 1)!.eventName);

        // The original name still finds the sound.
        Sounds.SetSoundVolume(player, "halvek/hurt", 0.5f, null);
        // There is exactly one sound, because the child's sound is listed under the child and not
        // under the player.
        Assert.Equal(0.5f, Assert.Single(Sounds.GetEventInstanceDic(player)!.Values.SelectMany(sounds => sounds)).eventInstance!.Volume);
    });

    [Fact]
    public void Volumes_HaveDefaultsAndAreSaved() => FreshClient.Run(static () =>
    {
        // This has to be set before the start, which reads it: 50 becomes 0.5. The other two
        // volumes get the default of 0.9.
        Preferences.Set("MusicVolume", 50);
        Start();
        Assert.Equal((0.5f, 0.9f, 0.9f), Volumes());
        // The result tells whether this name had already muted the sounds.
        Assert.False(Sounds.AllVolumeMute("story"));
        Assert.True(Sounds.AllVolumeMute("story"));
        Assert.Equal((0, 0, 0), Volumes());
        Sounds.AllVolumeResume("unknown");
        Sounds.AllVolumeResume("story");
        Assert.Equal((0.5f, 0.9f, 0.9f), Volumes());
        Sounds.SetSoundVolume(SoundType.musicBGM, 0);
        Sounds.SetSoundVolume(SoundType.effect, 0.3f);
        Assert.Equal((0, 0.3f, 0.9f), Volumes());
        Sounds.AllVolumeMute("story");
        // A volume that is set while the sounds are muted must count after they resume, instead of
        // the one from before.
        Sounds.SetSoundVolume(SoundType.musicBGM, 0.6f);
        Sounds.AllVolumeResume("story");
        Assert.Equal((0.6f, 0.3f, 0.9f), Volumes());
        Sounds.SetSoundVolume(SoundType.musicBGM, 0);
        // Init reads the saved volumes again. A saved 0 must remain 0 and not turn into the
        // default.
        Sounds.Init();
        Assert.Equal((0, 0.3f, 0.9f), Volumes());

        // Scripts may also write the preferences directly.
        Preferences.Set("EnvironmentVolume", 100);
        Pass(2);
        // The owner has no sound yet, so this call also starts one, marked with the last argument.
        Sounds.SetSoundVolume(owner, Steps, 0.3f, "feet");
        Assert.Equal((0, 0.3f, 1f), Volumes());
        var steps = Assert.Single(Sounds.GetEventInstanceLst(owner, Steps, createNew: false)!);
        Assert.Equal(("loopSound:feet", 0.3f), (steps.userData, steps.eventInstance!.Volume));
    });

    static (float Music, float Effects, float Environment) Volumes() =>
        (Volume("vca:/set_bgm"), Volume("vca:/set_sfx"), Volume("vca:/set_ambience"));

    /// <summary>
    /// Single also fails if the group is missing or exists twice.
    /// </summary>
    static float Volume(string path) => Banks.Groups.Single(group => group.Path == path).Volume;

    static void Start()
    {
        _ = new SceneObject("Stage Camera");
        AssetFolders.SetUp();
        GCore.Instance!.GCoreStart(new GameApp { UnitManager = new TestUnits { Model = player } });
        FramesUntil(() => Sounds.m_StageCamera != null);
    }

    static void Pass(double seconds)
    {
        // Rounding can add a frame, because ten times 0.1 adds up to slightly less than 1. So at
        // least the requested time passes.
        for (double passed = 0; passed < seconds; passed += 0.1)
            Frame(0.1);
    }

    static void FramesUntil(Func<bool> done, [CallerArgumentExpression(nameof(done))] string what = "") => Headless.Until(() =>
    {
        if (done())
            return true;
        Frame(0);
        return false;
    }, what);

    static void Frame(double seconds)
    {
        // The engine's frame updates neither the manager nor the speakers, so both need their own
        // call.
        Headless.Frame(seconds);
        Sounds.Update();
        Speakers.Update();
    }
}
