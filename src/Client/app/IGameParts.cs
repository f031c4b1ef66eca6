using Engine.Audio;
using Engine.Scenes;
using Google.Protobuf;
using PallixResource;
using SquaredUnits;
using Tovrin;

namespace Game;

/// <summary>
/// Where the game gets its managers from, and the calls it makes to those that it doesn't own. Whoever writes one of them
/// puts it in its place here; until then nothing happens there.
/// </summary>
public interface IGameParts
{
    IPlatformManager PlatformManager => Game.PlatformManager.Instance;

    IFairyUtils FairyUtils => Game.FairyUtils.Instance;

    ILanguageManager LanguageManager => Game.LanguageManager.Instance;

    IServerManager ServerManager => Game.ServerManager.Instance;

    ILoginSession LoginSession => Game.ServerManager.Instance;

    IWaitBox WaitBox => Game.WaitBox.Instance;

    IJAnimLoader JAnimLoader => Game.JAnimLoader.Instance;

    ISoundManager SoundManager => Game.SoundManager.Instance;

    ISoundBanks SoundBanks => Game.SoundBanks.Instance;

    IAnimationManager AnimationManager => NoAnimationManager.Instance;

    ISoundBankManager NewSoundBankManager() => new SoundBankManager();

    IBeginnerGuideManager NewBeginnerGuideManager() => new NoBeginnerGuideManager();

    ISystemLockManager NewSystemLockManager() => new NoSystemLockManager();

    INPCManager NewNPCManager() => new NoNPCManager();

    ITriggerManager NewTriggerManager() => new NoTriggerManager();

    IUnitManager NewUnitManager() => new UnitManager();

    IUnitUptMgr NewUnitUptMgr() => new NoUnitUptMgr();

    IEffectManager NewEffectManager() => new EffectManager();

    IPrefabManager NewPrefabManager() => new PrefabManager();

    IInventoryContainer NewInventoryContainer() => NoInventoryContainer.Instance;

    ILocalAnimatorModule NewLocalAnimatorModule() => new LocalAnimatorModule();

    IMapBuild NewMapBuild(WorldMapPainter worldPainter, WorldMapGenerator worldGen) => new NoMapBuild();

    /// <summary>None when there is no animation of that kind.</summary>
    LocalAnimtorBase? NewLocalAnimator(LOCAL_ANIM kind) => null;

    /// <summary>None when there is no level of that kind.</summary>
    ILevelManager? CreateLevel(LevelTypeE levelType) => LevelManager.CreateLevel(levelType);

    void SetupResources(GCore host) => RM.GetInstance().Setup(host);

    void AddInputModule(GCore host) => host.AddModule(new InputModel());

    void InitTasks() { }

    void InitGuild() { }

    void InitVoice() { }

    void InitBytesReader() => BytesReader.Init();

    void LoadShader(string name) => ShaderConst.Instance.LoadShader(name);

    void UpdateInteraction() { }

    void UpdatePlayerDeath() { }

    void UpdateSound() => Game.SoundManager.Instance.Update();

    void UpdateStory() { }

    void UpdateSquaredUnits() => SquaredUnitManager.Instance.OnUpdate();

    void UpdateEvents() { }

    void CollectScriptGarbage() => LuaInstance.luaEnv.Collect();

    void UnloadUnusedAssets() { }

    void PlaySfx(string name) => Game.SoundManager.Instance.PlaySfx(name);

    /// <summary>Fades it out.</summary>
    void StopSfx(string name) => Game.SoundManager.Instance.StopSfx(name, StopMode.AllowFadeout);

    /// <summary>Whether that sound event may play on for as long as it likes.</summary>
    bool IsLastingSound(string path) => false;

    /// <summary>What is seen of the player's unit; none until it is there.</summary>
    SceneObject? PlayerModel => UnitManager.Current?.Self?.Skin?.PrefabRootObj;

    /// <summary>They fade out.</summary>
    void StopAllSounds() => Game.SoundManager.Instance.StopAllSounds(StopMode.AllowFadeout);

    /// <summary>The player's unit is there, and dead.</summary>
    bool PlayerIsGhost => UnitManager.Current?.Self is { IsGhost: true };

    /// <summary>The unit that the player aims at; 0: none.</summary>
    uint LockedUnit => 0;

    /// <summary>The nearest unit with which that can be done.</summary>
    UnitBase? NearestUnitWith(Com_Actions action) => null;

    /// <summary>Gives a new unit what other subjects add: an NPC's marks, the seats of a home.</summary>
    void FurnishUnit(UnitBase unit, Common_Creature data) { }

    /// <summary>A running story keeps what the server tells its actors for later.</summary>
    bool HoldForStory(uint objId, IMessage message) => false;

    bool IsTaskCompleted(int taskId) => false;

    /// <summary>Tells a story when nothing else claims the player's attention. One that waits already isn't told twice.</summary>
    void QueueStory(int storyId) { }

    /// <summary>The player is in a room with that role: chat, mail, friends and guild are from now on this role's.</summary>
    void LogInRole(Common_Creature player, LevelTypeE levelType) { }

    /// <summary>Reads the current map's fixed objects anew.</summary>
    void ReloadStaticObjects() =>
        WorldMapManager.ReadLocalPrefabData(GameApp.Instance.GameData.CurLevelData.staticPrefabPath);

    /// <summary>Looks in the background whether there is newer content.</summary>
    void CheckLatestResources() { }

    /// <summary>Of the content that was downloaded while the game ran.</summary>
    string DownloadedVersion => "0.0.0.0";

    IEnumerable<Restext> Texts => DBManager.Getinstance().GetRestextList().Rows;

    /// <summary>The countries that a player may come from, in the table's order.</summary>
    IEnumerable<ResCountry_Language> Countries => DBManager.Getinstance().GetResCountry_LanguageList().Rows;

    /// <summary>How units of that name look when nothing else was said.</summary>
    ResanimAsset_default? FindDefaultAnimation(string prefab) =>
        DBManager.Getinstance().GetResanimAsset_defaultList().PrefabAnimAsset.GetValueOrDefault(prefab);

    /// <summary>How far units of that name keep others away; 0: not at all.</summary>
    float FindColliderRadius(string prefab) =>
        GameApp.Instance.GameData.StaticPrefabsData.colliderRadius.GetValueOrDefault(prefab);

    /// <summary>Whether a condition from a config table holds now. An empty one does.</summary>
    bool CheckOnceCondition(string condition) => condition.Length == 0;
}

/// <summary>The managers of the running game.</summary>
sealed class GameParts : IGameParts;
