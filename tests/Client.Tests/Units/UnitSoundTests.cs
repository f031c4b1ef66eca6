/*
 * Sends the server's sound messages to a client and inspects the sounds that are then attached to
 * the player's skin object. Start has to run first, because SoundsOf looks sounds up by that
 * object. Play, Kill, Change and SetVolume wrap one message each and pass it to UnitStage.Receive.
 * AwaitPlaying and HasEnded poll a sound's state after updating the speakers, and differ in
 * whether game time passes.
 */
using Engine.Audio;
using Tovrin;

namespace Game.Tests;

public sealed class UnitSoundTests
{
    const string Work = "event:/music/music_work";
    const string Danger = "event:/music/music_danger_winter";
    const string Wind = "event:/forest/forestAMB";
    const string Steps = "event:/movement/run_grass";

    static GameData Data => GameApp.Instance.GameData;

    [Fact]
    public void Server_StartsAndStopsSounds() => FreshClient.Run(static () =>
    {
        Start();
        Play("mirskavell/movement/run_grass", "feet");
        // Both spellings lead to the same event path. The name is already in use for that sound,
        // so the second request must not add another one.
        Play("/movement/run_grass", "feet");
        var steps = Assert.Single(SoundsOf(Steps));
        Assert.Equal("loopSound:feet", steps.userData);
        // Stopping goes by name, so an unknown name must leave the steps running.
        Kill("hands");
        Assert.NotEqual(PlaybackState.Stopped, steps.State());
        Kill("feet");
        Headless.Until(() => HasEnded(steps));

        // No bank contains this sound, so the client plays another one.
        Play("mirskavell/common/researchmachine_lvl1_idle_LP", name: "");
        Assert.Single(SoundsOf("event:/common/tent_craft"));
        UnitStage.Receive(ServerMessageID.ServerKillSoundNtf, new Server_KillSound_Ntf { ObjId = Player, Killall = true });
        Headless.Until(() => HasEnded(SoundsOf("event:/common/tent_craft")[0]));
    });

    /// <summary>The server can also stop it if the sound was first played without a name, as stories do.</summary>
    [Fact]
    public void LoopRequestedWhileItFadesOut_PlaysAgain() => FreshClient.Run(static () =>
    {
        Start();
        Play("ambience/rain", name: "");
        var rain = Assert.Single(SoundsOf("event:/ambience/rain"));
        AwaitPlaying(rain);
        rain.Stop(StopMode.AllowFadeout);
        // The same SoundInf has to play again instead of a second one. This request also gives it
        // the name by which Kill finds it below.
        Play("ambience/rain", "rain");
        AwaitPlaying(rain);
        Kill("rain");
        // Kill fades the sound out too, so the state is Stopping rather than Stopped, and the next
        // request again hits a fading sound.
        Assert.Equal(PlaybackState.Stopping, rain.State());
        Play("ambience/rain", "rain");
        AwaitPlaying(rain);
    });

    [Fact]
    public void WorkAndDangerMusic_StartsAtFullIntensity() => FreshClient.Run(static () =>
    {
        Start();
        // While this flag is set, neither the play request nor full intensity may start the work
        // music.
        Data.WorkDangerShield = true;
        Play(Work, "busy");
        Change(Work, 1);
        Assert.Empty(SoundsOf(Work));
        Data.WorkDangerShield = false;
        // The threshold is exactly 1: a value of 0.99 starts nothing.
        Change(Danger, 0.99f);
        Assert.Empty(SoundsOf(Danger));
        Change(Danger, 1);
        Change(Work, 1);

        // The client chooses these names itself.
        Assert.Equal(["loopSound:danger", "loopSound:buzy"], [SoundsOf(Danger)[0].userData, SoundsOf(Work)[0].userData]);
    });

    [Fact]
    public void Server_SetsVolumes() => FreshClient.Run(static () =>
    {
        Start();
        Data.AMBShield = true;
        SetVolume(0.5f);
        Assert.Empty(SoundsOf(Wind));
        Data.AMBShield = false;
        SetVolume(0.5f);
        var wind = Assert.Single(SoundsOf(Wind));
        Assert.Equal(("loopSound:wind", 0.5f), (wind.userData, wind.eventInstance!.Volume));
        // With the flag set, a sound that already exists is muted instead of getting the requested
        // 0.5. Above, where none existed yet, none was created.
        Data.AMBShield = true;
        SetVolume(0.5f);
        Assert.Equal(0, wind.eventInstance.Volume);
    });

    static int Player => (int)UnitStage.PlayerId;

    static void Start()
    {
        UnitStage.Start();
        // The skin loads over several frames, and SoundsOf would fail on a missing one.
        Headless.Until(() => UnitStage.Units.Self!.Skin?.SkinObj != null);
    }

    /// <summary>
    /// With createNew off, looking doesn't create the sound that a test wants to find missing. A
    /// null result counts as an empty list.
    /// </summary>
    static List<SoundInf> SoundsOf(string path) =>
        SoundManager.Instance.GetEventInstanceLst(UnitStage.Units.Self!.Skin!.SkinObj, path, createNew: false) ?? [];

    /// <summary>
    /// Waits until the sound is loaded. No game time passes meanwhile, because sounds are deleted after ten seconds.
    /// </summary>
    static void AwaitPlaying(SoundInf sound) => Headless.Until(() =>
    {
        Speakers.Update();
        return sound.State() == PlaybackState.Playing;
    });

    /// <summary>
    /// Each call advances the game by a tenth of a second, so a fade can finish while Until polls
    /// this.
    /// </summary>
    static bool HasEnded(SoundInf sound)
    {
        Headless.Frame(0.1);
        Speakers.Update();
        return sound.State() == PlaybackState.Stopped;
    }

    static void Play(string sound, string name) => UnitStage.Receive(
        ServerMessageID.ServerPlaySoundNtf, new Server_PlaySound_Ntf { ObjId = Player, Sound = sound, Name = name, Volume = 1 });

    static void Kill(string name) => UnitStage.Receive(
        ServerMessageID.ServerKillSoundNtf, new Server_KillSound_Ntf { ObjId = Player, Name = name });

    static void Change(string sound, float value) => UnitStage.Receive(
        ServerMessageID.ServerSoundSetParameterNtf,
        new Server_Sound_SetParameter_Ntf
        {
            SetParameter = { new Sound_SetParameter { ObjId = Player, Sound = sound, Intensity = "intensity", Num = value } },
        });

    static void SetVolume(float volume) => UnitStage.Receive(
        ServerMessageID.ServerSoundVolumeNtf,
        new Server_Sound_Volume_Ntf { ObjId = Player, Sound = Wind, Name = "wind", Volume = volume });
}
