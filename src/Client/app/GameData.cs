using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using Clientsave;
using Engine;
using Google.Protobuf;
using Inventorys;
using Tovrin;

namespace Game;

/// <summary>What the client knows about the player and the world beyond single messages and windows.</summary>
[ForScripts]
public sealed partial class GameData : BaseManager, ILogout
{
    const string SettingPreference = "GameSetting";

    public LevelData CurLevelData { get; set; } = new();

    /// <summary>Made when it is first needed, as <see cref="StaticPrefabsData"/>.</summary>
    [AllowNull]
    public DugeonInfoData DugeonInfo { get => field ??= new DugeonInfoData(); private set; }

    /// <summary>The voice that the player chose for the role, from 1; 0: none.</summary>
    public int mRoleSoundName { get; set; }

    /// <summary>The local player's record as of the latest room.</summary>
    public Common_Creature? SelfCreature { get; set; }

    /// <summary>The latest word on the time of day.</summary>
    public Server_Day_Change_Ntf bufferDayData { get; set; } = new();

    public PrestigeData PrestigeData { get; set; } = new();

    public Server_Role_Info_Rsp? RoleInfo { get; set; }

    /// <summary>The music of a task plays; what the server asks for would drown it.</summary>
    public bool WorkDangerShield { get; set; }

    public bool AMBShield { get; set; }

    public SettingData SettingData { get; set; } = new();

    /// <summary>Made when it is first needed, so that the start doesn't wait for its tables.</summary>
    public StaticPrefabData StaticPrefabsData => field ??= new StaticPrefabData();

    /// <summary>Forgets what belongs to the level that is left.</summary>
    public override void Destroy()
    {
        CurLevelData.CameraNewTarget = null;
        CurLevelData.mapFilePath = "";
        CurLevelData.staticPrefabPath = "";
        BuffData.Destroy();
        CurLevelData.overrideColorCube = null;
        CurLevelData.weatherData = new WeatherData();
        RecipeData.ClearOnSceneChanged();
        InventoryLookup.Instance.ClearCanActionDataWhenSceneChanged();
    }

    /// <summary>But for the voice, which is chosen before the role comes.</summary>
    public void OnLogoutClean()
    {
        (SelfCreature, RoleInfo, DugeonInfo) = (null, null, null);
        (PrestigeData, SettingData, RoleExtraData) = (new PrestigeData(), new SettingData(), new RoleExtraData());
        RecipeData.SetUnLockedRecipe([]);
        RecipeData.SetTaskId([]);
        WorkDangerShield = false;
    }

    public float GetAttackRange(object? unit, int action, object? weapons, int skillId) => 6;

    public RankMsg RankMsgParseFrom(byte[] bytes) => RankMsg.Parser.ParseFrom(bytes);

    /// <param name="text">Seconds since 1970 UTC.</param>
    public string GetTime(string text) =>
        TimeZoneInfo.ConvertTimeFromUtc(DateTime.UnixEpoch.AddSeconds(long.Parse(text, CultureInfo.InvariantCulture)), Clock.Zone)
            .ToString(CultureInfo.CurrentCulture);

    /// <summary>The action of that name; 0 when there is none.</summary>
    public Com_Actions TryParse(string name) => Enum.TryParse(name, out Com_Actions action) ? action : default;

    /// <summary>What the server keeps, else what this machine does.</summary>
    public GameSettingConfig? GetGameSettingConfig()
    {
        if (SettingData.GetMessage(SettingType.GameSettingConfig) is GameSettingConfig kept)
            return kept;
        string text = Preferences.GetText(SettingPreference);
        if (text.Length == 0)
            return null;
        try
        {
            return GameSettingConfig.Parser.ParseFrom(Convert.FromBase64String(text));
        }
        catch (Exception e) when (e is FormatException or InvalidProtocolBufferException)
        {
            GLogFile.LogError("GetGameSettingConfig error！");
            return null;
        }
    }

    /// <summary>Kept on this machine, and by the server when it can be reached.</summary>
    public void SaveGameSettingConfig(GameSettingConfig cfg)
    {
        Preferences.Set(SettingPreference, Convert.ToBase64String(cfg.ToByteArray()));
        if (GameApp.Instance.ConnectManager.IsGameServerConnected)
            SettingData.SetMessage(cfg);
    }
}
