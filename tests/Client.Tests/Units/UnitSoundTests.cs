using Engine.Audio;
using Tovrin;

namespace Game.Tests;

/// <summary>What the server lets a unit be heard of.</summary>
public sealed class UnitSoundTests
{
    const string Work = "event:/music/music_work";
    const string Danger = "event:/music/music_danger_winter";
    const string Wind = "event:/forest/forestAMB";
    const string Steps = "event:/movement/run_grass";

    static GameData Data => GameApp.Instance.GameData;

    [Fact]
    public void TheServerBeginsAndEndsSounds() => FreshClient.Run(static () =>
    {
        Start();
        Play("mirskavell/movement/run_grass", "feet");
        Play("/movement/run_grass", "feet");
        var steps = Assert.Single(On(Steps));
        Assert.Equal("loopSound:feet", steps.userData);
        Kill("hands");
        Assert.NotEqual(PlaybackState.Stopped, steps.State());
        Kill("feet");
        Headless.Until(() => Ended(steps));

        Play("mirskavell/common/researchmachine_lvl1_idle_LP", "");
        Assert.Single(On("event:/common/tent_craft"));
        UnitStage.Receive(ServerMessageID.ServerKillSoundNtf, new Server_KillSound_Ntf { ObjId = Player, Killall = true });
        Headless.Until(() => Ended(On("event:/common/tent_craft")[0]));
    });

    [Fact]
    public void MusicOfWorkAndDangerBeginsWithItsParameter() => FreshClient.Run(static () =>
    {
        Start();
        Data.WorkDangerShield = true;
        Play(Work, "busy");
        Change(Work, 1);
        Assert.Empty(On(Work));
        Data.WorkDangerShield = false;
        Change(Danger, 0.99f);
        Assert.Empty(On(Danger));
        Change(Danger, 1);
        Change(Work, 1);
        Assert.Equal(["loopSound:danger", "loopSound:buzy"], [On(Danger)[0].userData, On(Work)[0].userData]);
    });

    [Fact]
    public void TheServerSetsVolumes() => FreshClient.Run(static () =>
    {
        Start();
        Data.AMBShield = true;
        SetVolume(0.5f);
        Assert.Empty(On(Wind));
        Data.AMBShield = false;
        SetVolume(0.5f);
        var wind = Assert.Single(On(Wind));
        Assert.Equal(("loopSound:wind", 0.5f), (wind.userData, wind.eventInstance!.Volume));
        Data.AMBShield = true;
        SetVolume(0.5f);
        Assert.Equal(0, wind.eventInstance.Volume);
    });

    static int Player => (int)UnitStage.PlayerId;

    static void Start()
    {
        UnitStage.Start();
        Headless.Until(() => UnitStage.Units.Self!.Skin?.SkinObj != null);
    }

    static List<SoundInf> On(string path) =>
        SoundManager.Instance.GetEventInstanceLst(UnitStage.Units.Self!.Skin!.SkinObj, path, createNew: false) ?? [];

    static bool Ended(SoundInf sound)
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
