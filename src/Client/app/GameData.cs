using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using Clientsave;
using Engine;
using Google.Protobuf;
using Inventorys;
using Tovrin;

namespace Game;

/// <summary>Data about the player and the world that many parts of the game use.</summary>
[ForScripts]
public sealed partial class GameData : BaseManager, ILogout
{
    const string SettingPreference = "GameSetting";

    public LevelData CurLevelData { get; set; } = new();

    /// <summary>Created when it is first needed, like <see cref="StaticPrefabsData"/>.</summary>
    [AllowNull]
    public DugeonInfoData DugeonInfo { get => field ??= new DugeonInfoData(); private set; }

    /// <summary>The voice of the player's character, from 1; 0 if there is none.</summary>
    public int mRoleSoundName { get; set; }

    /// <summary>The local player's record from the latest room.</summary>
    public Common_Creature? SelfCreature { get; set; }

    /// <summary>The latest message about the time of day.</summary>
    public Server_Day_Change_Ntf bufferDayData { get; set; } = new();

    public PrestigeData PrestigeData { get; set; } = new();

    public Server_Role_Info_Rsp? RoleInfo { get; set; }

    /// <summary>Whether the server's music for work and danger is ignored, as in dungeons, or while a quest plays its own music.</summary>
    public bool WorkDangerShield { get; set; }

    /// <summary>Whether ambient sounds from the server are ignored, as in dungeons.</summary>
    public bool AMBShield { get; set; }

    public SettingData SettingData { get; set; } = new();

    /// <summary>Created when it is first needed, because loading its tables would delay the start.</summary>
    public StaticPrefabData StaticPrefabsData => field ??= new StaticPrefabData();

    /// <summary>Resets the data of the level that the player leaves.</summary>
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

    /// <summary>Keeps <see cref="mRoleSoundName"/>, because the lobby sends the new player's voice before this is called.</summary>
    public void OnLogoutClean()
    {
        (SelfCreature, RoleInfo, DugeonInfo) = (null, null, null);
        (PrestigeData, SettingData, RoleExtraData) = (new PrestigeData(), new SettingData(), new RoleExtraData());
        RecipeData.SetUnLockedRecipe([]);
        RecipeData.SetTaskId([]);
        WorkDangerShield = false;
    }

    /// <summary>For scripts. All arguments are ignored.</summary>
    public float GetAttackRange(object? unit, int action, object? weapons, int skillId) => 6;

    public RankMsg RankMsgParseFrom(byte[] bytes) => RankMsg.Parser.ParseFrom(bytes);

    /// <param name="text">Seconds since 1970 UTC.</param>
    public string GetTime(string text) =>
        TimeZoneInfo.ConvertTimeFromUtc(DateTime.UnixEpoch.AddSeconds(long.Parse(text, CultureInfo.InvariantCulture)), Clock.Zone)
            .ToString(CultureInfo.CurrentCulture);

    /// <summary>0 if there is no action with that name.</summary>
    public Com_Actions TryParse(string name) => Enum.TryParse(name, out Com_Actions action) ? action : default;

    /// <summary>The settings from the server, or else those saved on this computer.</summary>
    public GameSettingConfig? GetGameSettingConfig()
    {
        if (SettingData.GetMessage(SettingType.GameSettingConfig) is GameSettingConfig saved)
            return saved;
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

    /// <summary>Saves the settings on this computer and on the server.</summary>
    public void SaveGameSettingConfig(GameSettingConfig cfg)
    {
        Preferences.Set(SettingPreference, Convert.ToBase64String(cfg.ToByteArray()));
        SettingData.SetMessage(cfg);
    }
}
