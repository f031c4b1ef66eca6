using Tovrin;

namespace Servers;

/// <summary>The owner of a home chooses its name, weather, time of day and music. They also apply to guests.</summary>
sealed class HomeSettings(Room room, DayAndWeather? dayAndWeather) : RoomSystem
{
    const int MaxNameLength = 20;

    // The client's codes for rejected names.
    const int NoName = 1;
    const int InvalidName = 2;

    /// <summary>
    /// The weather for each of the client's options. Null lets it change by itself. The last option is sunshine, which only clients know.
    /// </summary>
    static readonly string?[] weathers = [null, "none", "rain", "snow", "none"];

    readonly SettingsRecord settings = room.Record.Part<SettingsRecord>("settings");

    public override void Start()
    {
        ApplyTimeAndWeather();
        room.On(ClientMessageID.ClientUpdateHomeSettingReq, Client_Update_HomeSetting_Req.Parser, (_, request) =>
        {
            if (request.Setting is not { } requested || !IsValid(requested.WeatherId, requested.DayNightId))
                return;
            (settings.Weather, settings.Hour, settings.Music) = ((int)requested.WeatherId, (int)requested.DayNightId, requested.BgmId);
            ApplyTimeAndWeather();
            foreach (var player in room.Players)
            {
                SendSettings(player);
                dayAndWeather?.Enter(player);
            }
            room.Save();
        }, fromGuests: false);
        room.On(ClientMessageID.ClientRenameHomeReq, Client_Rename_Home_Req.Parser, (player, request) =>
        {
            string name = NameRules.Tidy(request.Name);
            int result = name.Length == 0 ? NoName : WordFilter.IsValidName(name, MaxNameLength) ? Done : InvalidName;
            player.Send(ServerMessageID.ServerRenameHomeRsp, new Server_Rename_Home_Rsp { ErrorCode = result });
            if (result != Done)
                return;
            settings.Name = name;
            room.Broadcast(ServerMessageID.ServerHomeInfo, new Server_Home_Info { Name = name });
            room.Save();
        }, fromGuests: false);
    }

    public override void Enter(Player player)
    {
        player.Send(ServerMessageID.ServerHomeInfo, new Server_Home_Info { Name = settings.Name });
        SendSettings(player);
    }

    static bool IsValid(long weather, long phase) => weather >= 0 && weather < weathers.Length && phase >= 0 && phase <= DayAndWeather.Phases;

    void SendSettings(Player player) => player.Send(ServerMessageID.ServerUpdateHomeSettingRsp, new Server_Update_HomeSetting_Rsp
    {
        Setting = new HomeSettingInfo { WeatherId = (uint)settings.Weather, DayNightId = (uint)settings.Hour, BgmId = settings.Music },
    });

    void ApplyTimeAndWeather() => dayAndWeather?.Fix(settings.Hour, weathers[settings.Weather]);

    sealed class SettingsRecord
    {
        public string Name { get; set; } = "";

        public int Weather { get; set; }

        /// <summary>A part of the day, from 1. With 0, time passes.</summary>
        public int Hour { get; set; }

        /// <summary>The id of the music in the client's table.</summary>
        public int Music { get; set; }
    }
}
