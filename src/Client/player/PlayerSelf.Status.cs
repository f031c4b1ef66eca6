using System.Globalization;
using Engine;
using Engine.Audio;
using Engine.Graphics;
using Tovrin;

namespace Game;

/// <summary>Shows the player's status on the screen, and plays its sounds.</summary>
public partial class PlayerSelf
{
    const string BattleMusic = "Play_BGM_Danger";

    const float BattleMusicSeconds = 10;

    /// <summary>Seconds after which a fight or jump ends even if the server doesn't report it.</summary>
    const float FightStateTimeoutInterval = 30;
    const float JumpHoleTimeoutInterval = 8;

    /// <summary>Seconds since the fight started.</summary>
    float secondsInFight;
    float secondsInJump;

    /// <summary>The part of the maximum sanity below which the world changes.</summary>
    const float LowSanity = 0.85f;

    /// <summary>The reasons for a loss of health.</summary>
    const int BurnReason = 2;
    const int AttackReason = 7;

    int beforeHealth;
    int beforeSanity;

    /// <summary>The battle music is playing.</summary>
    public bool InBattle { get; set; }

    /// <summary>Seconds since the battle music was last requested.</summary>
    public float mBattleBgmTime { get; private set; }

    static CameraEffect? ScreenEffects => GameApp.Instance.LevelManager?.CameraCtrl?.CameraEffect;

    public bool InFightState() => Data is { FightState: true };

    /// <summary>The battle music plays until it hasn't been requested for a while.</summary>
    public void StartBattleBgm()
    {
        if (!InBattle)
            PlayOnSelf(BattleMusic);
        (InBattle, mBattleBgmTime) = (true, 0);
    }

    public void CancelBattleBgm()
    {
        SoundManager.Instance.StopSound(BattleMusic, Skin?.PrefabRootObj, StopMode.AllowFadeout);
        PlayOnSelf("Stop_BGM_Danger");
        InBattle = false;
    }

    /// <summary>The world darkens while the player jumps into a hole.</summary>
    public override void JumpHoleStart()
    {
        JumpHole = true;
        ColorWorld(dark: true, seconds: 1);
    }

    public override void JumpHoleComplete()
    {
        ColorWorld(dark: true, seconds: 0);
        ColorWorld(dark: false, seconds: 1);
        (JumpHole, secondsInJump) = (false, 0);
    }

    public void OnPropFightStateChange(GEvent e)
    {
        secondsInFight = 0;
        if (Data != null)
            Data.FightState = Data.Prop[ValueType.PropFightState] == 1;
    }

    public void OnCurrentHungerChange(GEvent e)
    {
        if (Data?.Prop is { } properties && properties[ValueType.PropHungerMax] > 0 && ScreenEffects is { } screen)
            screen.HungryEffect = properties[ValueType.PropHungerCurrent] < 1;
    }

    /// <summary>Some units look different to players with low sanity.</summary>
    public void OnCurrentSanityChange(GEvent e)
    {
        if (Data == null || Data.Prop[ValueType.PropSanityMax] < 1)
            return;
        var units = GameApp.Instance.UnitManager;
        units.PlayerSelfSan = Data.Prop[ValueType.PropSanityCurrent];
        foreach (var unit in units.UnitLst)
        {
            if (unit.Alive)
                unit.Skin.SetBuild(unit.Data.Build);
        }
        UpdateSanityEffects();
    }

    /// <summary>Called for changes of health and of sanity.</summary>
    public void OnThreeDataChangedWithAudio(GEvent e)
    {
        if (Data == null)
            return;
        int health = Data.Prop[ValueType.PropHealthCurrent];
        int sanity = Data.Prop[ValueType.PropSanityCurrent];
        if (health > beforeHealth)
            SoundManager.Instance.PlaySfx("HUD/health_up");
        else if (health < beforeHealth && ScreenEffects is { } screen)
        {
            if (Data.Prop.CurReason == BurnReason)
                screen.BurnHurtEffect = true;
            else if (Data.Prop.CurReason == AttackReason)
                screen.AttackHurtEffect = true;
        }
        if (sanity != beforeSanity)
            SoundManager.Instance.PlaySfx(sanity > beforeSanity ? "HUD/sanity_up" : "HUD/sanity_down");
        (beforeHealth, beforeSanity) = (health, sanity);
    }

    public void OnNewLevelChange(GEvent e)
    {
        const int LevelUpMessage = 3;
        if (Data == null || !GameApp.Instance.UnitManager.IsPropChanged(Data.UserObjId))
            return;
        ChatManager.GetInstance().AddSystemMessage(LevelUpMessage, Data.Prop[ValueType.PropNewLevel], value: 0);
        GameEvents.PlayerSelfLevelUp.Raise();
    }

    /// <summary>The quest tracker is hidden together with the player.</summary>
    public override void OnHeroHidden(GEvent? e)
    {
        if (!Alive)
            return;
        bool hidden = Data.Prop[ValueType.PropHide] != 0;
        Skin.Show = !hidden;
        (hidden ? GameEvents.HideTaskTrack : GameEvents.TaskTrack).Raise();
    }

    /// <summary>Low sanity doesn't affect ghosts.</summary>
    void UpdateSanityEffects()
    {
        if (Data?.Prop is not { } properties || Component == null)
            return;
        if (!IsGhost && properties[ValueType.PropSanityCurrent] < properties[ValueType.PropSanityMax] * LowSanity)
            Component.GetOrAddComponent<LowSanityComponent>().Enable = true;
        else
            Component.RemoveComponent<LowSanityComponent>();
    }

    /// <summary>The player has died or was revived.</summary>
    public void OnGhostStateChange(GEvent e)
    {
        if (Data == null)
            return;
        bool wasGhost = Data.GhostFlag != 0;
        Data.GhostFlag = Data.Prop[ValueType.PropGhostFlag];
        bool alive = Data.GhostFlag == 0;
        UpdateSanityEffects();

        // At home, ghosts see colors too.
        bool isGray = !alive && !AtHome;
        GameApp.Instance.GameData.CurLevelData.weatherData.WeatherColorDamping = isGray ? 1 : 0;
        ScreenEffects?.Saturation = isGray ? 0 : 1;
        if (!alive)
        {
            RemoveSkillEffectOrCurrentSkill();
            ClientLua_PathfindingMsg.SendEndMsg(bSuccess: false);

            // Otherwise, revived players would run back to their enemy.
            GameApp.Instance.InteractionManager.BreakAutoClickState();
            GameApp.Instance.StoryManager.storyCombo.EndStoryComboForce();
        }
        else if (wasGhost && Component != null)
            Component.GetOrAddComponent<DiedCameraComponent>().Enable = true;
        Component?.GetComponent<ShadowComponent>()?.Show = alive;
        GameEvents.LevelMsg_ON_PLAYER_DIE_REBORN.Raise(alive);
    }

    /// <summary>The player's character says something that other players don't see.</summary>
    public void ShowTalk_ntf(int textKey)
    {
        if (Data == null)
            return;
        string text = LanguageManager.Instance.GetText(textKey.ToString(CultureInfo.InvariantCulture));
        GameEvents.MainWnd_AddTalkByString.Raise(new Server_Chat_Ntf { ObjId = Data.UserObjId, ChatContent = text });
        if (State.CurState is ActorStateIdleWithNoTag)
            ON_Server_AnimState_Play(new Server_AnimState_Play { Animname = "dial_loop" });
    }

    void EndExpired()
    {
        if (JumpHole && (secondsInJump += Clock.FrameTime) >= JumpHoleTimeoutInterval)
            JumpHoleComplete();
        if (InFightState() && (secondsInFight += Clock.FrameTime) >= FightStateTimeoutInterval)
            Data!.Prop[ValueType.PropFightState] = 0;
        if (InBattle && (mBattleBgmTime += Clock.FrameTime) > BattleMusicSeconds)
            CancelBattleBgm();
    }

    void PlayOnSelf(string sound) => SoundManager.Instance.PlaySound(sound, Skin?.PrefabRootObj, volume: 1);

    static void ColorWorld(bool dark, float seconds) =>
        WeatherManager.Instance.WeatherObj?.CustomAmbientColor(
            dark, overrideLerpTime: true, dark ? Color.Black : Color.White, seconds);
}
