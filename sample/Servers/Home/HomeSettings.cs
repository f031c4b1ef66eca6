using Tovrin;

namespace Servers;

/// <summary>The owner of a home names it, and chooses its weather, its hour and its music. Guests find it as he has left it.</summary>
sealed class HomeSettings : RoomSystem
{
    const int LongestName = 20;
    const int Done = 0;
    const int NoName = 1;
    const int NotProper = 2;

    /// <summary>As clients number the choices. At 0 the weather comes and goes by itself; for the last one they add the sunshine.</summary>
    static readonly string?[] weathers = [null, "none", "rain", "snow", "none"];

    readonly Hours? hours;
    readonly Chosen chosen;

    public HomeSettings(Room room, Hours? hours)
    {
        this.hours = hours;
        chosen = room.Record.Part<Chosen>("settings");
        if (!Exist(chosen.Weather, chosen.Hour))
            (chosen.Weather, chosen.Hour) = (0, 0);
        Hold();
        room.On(ClientMessageID.ClientUpdateHomeSettingReq, Client_Update_HomeSetting_Req.Parser, (_, request) =>
        {
            if (request.Setting is not { } wish || !Exist(wish.WeatherId, wish.DayNightId))
                return;
            (chosen.Weather, chosen.Hour, chosen.Music) = ((int)wish.WeatherId, (int)wish.DayNightId, wish.BgmId);
            (chosen.Male, chosen.Female) = (Read(wish.ModelMale) ?? chosen.Male, Read(wish.ModelFamale) ?? chosen.Female);
            Hold();
            foreach (var player in room.Players)
            {
                Tell(player);
                hours?.Enter(player);
            }
            room.Save();
        }, fromGuests: false);
        room.On(ClientMessageID.ClientRenameHomeReq, Client_Rename_Home_Req.Parser, (player, request) =>
        {
            string name = Lettering.Tidy(request.Name);
            int result = name.Length == 0 ? NoName : WordFilter.MakeName(name, LongestName) ? Done : NotProper;
            player.Send(ServerMessageID.ServerRenameHomeRsp, new Server_Rename_Home_Rsp { ErrorCode = result });
            if (result != Done)
                return;
            chosen.Name = name;
            room.Broadcast(ServerMessageID.ServerHomeInfo, new Server_Home_Info { Name = name });
            room.Save();
        }, fromGuests: false);
    }

    public override void Enter(Player player)
    {
        player.Send(ServerMessageID.ServerHomeInfo, new Server_Home_Info { Name = chosen.Name });
        Tell(player);
    }

    static bool Exist(long weather, long hour) => weather >= 0 && weather < weathers.Length && hour >= 0 && hour <= Hours.Phases;

    void Tell(Player player) => player.Send(ServerMessageID.ServerUpdateHomeSettingRsp, new Server_Update_HomeSetting_Rsp
    {
        Setting = new HomeSettingInfo
        {
            WeatherId = (uint)chosen.Weather, DayNightId = (uint)chosen.Hour, BgmId = chosen.Music,
            ModelMale = Write(chosen.Male), ModelFamale = Write(chosen.Female),
        },
    });

    /// <summary>Who doesn't mention a model leaves its clothes as they are.</summary>
    static uint[]? Read(HomeModelClothes? clothes) =>
        clothes == null ? null : [clothes.Head, clothes.Hand, clothes.Body, clothes.Legs, clothes.Feets];

    static HomeModelClothes? Write(uint[] clothes) => clothes is not [var head, var hand, var body, var legs, var feet] ? null
        : new HomeModelClothes { Head = head, Hand = hand, Body = body, Legs = legs, Feets = feet };

    void Hold() => hours?.Hold(chosen.Hour, weathers[chosen.Weather]);

    sealed class Chosen
    {
        public string Name { get; set; } = "";

        public int Weather { get; set; }

        /// <summary>A part of the day, from 1 on; at 0 they pass.</summary>
        public int Hour { get; set; }

        // Of the two models, from head to feet; nothing until somebody has dressed them.
        public uint[] Male { get; set; } = [];

        public uint[] Female { get; set; } = [];

        /// <summary>Clients know the pieces.</summary>
        public int Music { get; set; }
    }
}
