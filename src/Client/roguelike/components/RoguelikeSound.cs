/*
 * Plays a sound for each door event and picks a room's music from the tag of its task when the
 * player enters. While that music runs, a parameter follows the fight: 1 once a unit fights, 2
 * when the task is finished after a fight. The chosen music and the last fight value are kept
 * between events, since the later steps depend on them.
 */
using Engine.Audio;

namespace Game;

/// <summary>Plays the sounds of doors, and music that depends on the room's task.</summary>
[ForScripts]
public sealed class RoguelikeSound(RogueLikeWorldMap map) : RoguelikeComponent
{
    /// <summary>Changes the music during a fight.</summary>
    const string FightParameter = "fight";
    const float NoFight = 0;
    const float Fighting = 1;
    const float FightWon = 2;

    string? currentMusic;
    float fightValue;

    public override void Initial()
    {
        base.Initial();
        GameApp.Instance.AddOnePropChangeEventWithData(ValueType.PropFightState, OnPropFightStateChanged, GameApp.AllUnits);
    }

    public override void Destroy()
    {
        base.Destroy();
        GameApp.Instance.RemoveOnePropChangeEvent(ValueType.PropFightState, OnPropFightStateChanged, GameApp.AllUnits);
        SoundManager.Instance.StopAllBGM(StopMode.AllowFadeout);
        SoundManager.Instance.StopAllSfx(StopMode.AllowFadeout);
    }

    /// <summary>Called when a unit starts to fight.</summary>
    public void OnPropFightStateChanged(GEvent e)
    {
        // Only the value 1 counts. The end of a unit's fight changes nothing here, so the value
        // stays at Fighting until the task is finished or another room's music starts.
        if (e.Data is PropData changed && changed[ValueType.PropFightState] == 1)
            SetBGMParameter(Fighting);
    }

    /// <summary>Plays a sound, unless it is playing already: all doors of a room move at the same time.</summary>
    public void PlaySfx(string sound)
    {
        var sounds = SoundManager.Instance;
        if (!sounds.BPlaying(sounds.m_StageCamera, sound))
            sounds.PlaySfx(sound);
    }

    protected override void OnDoorOpen(IRogueLikeDoor door) => PlaySfx(SoundEvent.RoguelikeOpenDoor);

    protected override void OnDoorClose(IRogueLikeDoor door) => PlaySfx(SoundEvent.RoguelikeCloseDoor);

    protected override void OnDoorEnter(IRogueLikeDoor door) => PlaySfx(SoundEvent.RoguelikeChangeRoom);

    protected override void OnRoomEnter()
    {
        // Without an entry for the task, the earlier music and fight value stay as they are.
        if (DBManager.Getinstance().GetResroguelike_aim((int)map.CurRoom.aimID) is not { } aim)
            return;
        currentMusic = MusicFor(aim.AimTag, map.CurRoom.AimFinish);
        fightValue = NoFight;
        SoundManager.Instance.StopAllBGM(StopMode.AllowFadeout);
        SoundManager.Instance.PlayBGM(currentMusic);
    }

    protected override void OnAimChanged()
    {
        // Needs a fight first, and acts once per fight, as the value is then 2.
        if (map.CurRoom.AimFinish && fightValue == Fighting)
            SetBGMParameter(FightWon);
    }

    /// <summary>
    /// The order decides when a tag matches several words: an unfinished "boss_fight" gives the
    /// boss music, and once finished it falls through to the default. Tags with "lucky" keep the
    /// fight music even when finished.
    /// </summary>
    static string MusicFor(string tag, bool finished)
    {
        if (!finished && tag.Contains("boss"))
            return SoundEvent.BGMRoguelikeBoss;
        if (tag.Contains("lucky") || !finished && (tag.Contains("fight") || tag.Contains("alive")))
            return SoundEvent.BGMRoguelikeFight;
        if (tag.Contains("trap"))
            return SoundEvent.BGMRoguelikeTrap;
        return tag.Contains("shop") ? SoundEvent.BGMRoguelikeShop : SoundEvent.BGMRoguelike;
    }

    void SetBGMParameter(float value)
    {
        fightValue = value;
        if (currentMusic != null)
            SoundManager.Instance.SetBGMParameter(currentMusic, FightParameter, value);
    }
}
