/*
 * Covers what players can choose for their home, namely weather, time of day, music, name and the
 * looks of a structure, as well as the effect of a lamp at night. Tests of server rules connect a
 * PlayerAtHome to a realm and compare responses and later notifications. Those of music and
 * sunshine run the client, go home and wait until the Lua module Building has received its setting
 * before they change it. ChangeSettings returns what the server confirms, and StartWithYards
 * supplies the realm for the tests that call it.
 */
using Play;
using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class HomeSettingTests
{
    const uint Sunny = 1;
    const uint Snow = 3;
    /// <summary>
    /// Equal to Snow, but sent in another field: weather and time of day are numbered separately.
    /// </summary>
    const uint Night = 3;
    const uint Lamp = 17;
    const uint Bed = 31;
    const int Done = 0;

    [Fact]
    public void HomeSettings_ApplyAgainAfterTheNextLogin() => FreshClient.Run(static () =>
    {
        using var world = StartWithYards();
        var settings = new HomeSettingInfo { WeatherId = Snow, DayNightId = Night, BgmId = 2 };
        using (var ann = new PlayerAtHome(world.Realm, "{}"))
        {
            // Unknown weather is ignored.
            ann.Send(ClientMessageID.ClientUpdateHomeSettingReq,
                new Client_Update_HomeSetting_Req { Setting = new HomeSettingInfo { WeatherId = 9, DayNightId = Night } });
            ann.Await(ServerMessageID.ServerUpdateHomeSettingRsp, Server_Update_HomeSetting_Rsp.Parser);
            // Protobuf messages compare by their fields, so this checks weather, time of day and
            // music together.
            Assert.Equal(settings, ChangeSettings(ann, settings));
            const int NoName = 1;
            const int InvalidName = 2;
            // Blank names and swear words have separate codes here, unlike the names of layouts.
            Assert.Equal([NoName, InvalidName, Done], new[] { "  ", "Shit", " Hazel Yard " }.Select(name => ann.Request(
                ClientMessageID.ClientRenameHomeReq, new Client_Rename_Home_Req { Name = name },
                ServerMessageID.ServerRenameHomeRsp, Server_Rename_Home_Rsp.Parser).ErrorCode));
        }
        // The first connection is closed by now. The same player is looked up by name and logs in
        // again.
        using (var ann = new PlayerAtHome(world.Realm, world.Realm.Players.Find("Ann")!))
        {
            // The test requests nothing in this session, so the settings have to come from the
            // server by themselves.
            Assert.Equal(settings, ann.Await(ServerMessageID.ServerUpdateHomeSettingRsp, Server_Update_HomeSetting_Rsp.Parser).Setting);
            // The name was sent with a space on either side and is stored without them.
            Assert.Equal("Hazel Yard", ann.Await(ServerMessageID.ServerHomeInfo, Server_Home_Info.Parser).Name);
            // The choices must take effect in the world and not merely be remembered, so night and
            // snow are expected in their own messages.
            Assert.Equal(day_night_type.Night, ann.Await(ServerMessageID.ServerDayChangeNtf, Server_Day_Change_Ntf.Parser).DayOrNight);
            Assert.Equal("snow",
                ann.Await(ServerMessageID.ServerWorldMoistureNtf, Server_World_Moisture_Ntf.Parser).WorldMoisture.PrecipType);
        }
    });

    [Fact]
    public void Lamp_RestoresSanityAtNight() => FreshClient.Run(static () =>
    {
        using var world = StartWithYards();
        using var ann = new PlayerAtHome(world.Realm, """
            { "bag": [ { "kind": "log", "place": 1, "count": 4 }, { "kind": "honey", "place": 2 } ] }
            """);
        ChangeSettings(ann, new HomeSettingInfo { WeatherId = Sunny, DayNightId = Night });
        int sanity = NextSanity();
        // The upper limit makes this a strict decrease: after a reading of 150, for example, the
        // next may be 149 at most.
        Assert.InRange(NextSanity(), 0, sanity - 1);
        Assert.Equal([Done], ann.Build((Lamp, 200, 200)));
        // Sanity may have dropped further while the lamp was built, so the comparison needs a new
        // starting value.
        sanity = NextSanity();
        Assert.InRange(NextSanity(), sanity + 1, 200);

        int NextSanity()
        {
            // Old messages are dropped, so the value returned is the first one reported after this
            // call. Two calls in a row thus give an earlier and a later reading.
            ann.Clear(ServerMessageID.ServerPropChange);
            int? current = null;
            // Other properties change as well. The value stays null, and the wait goes on, until a
            // message contains current sanity.
            ann.Until(() => (current = ann.All(ServerMessageID.ServerPropChange, Server_Prop_Change.Parser)
                .SelectMany(static message => message.Prop.PropertyInt)
                .FirstOrDefault(static property => property.Type == Tovrin.ValueType.PropSanityCurrent)?.Value) != null);
            return current!.Value;
        }
    });

    [Fact]
    public void HomeMusic_FollowsTheLatestChoice() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        client.Player.Call("GoHome()");
        client.AwaitRoom(Realm.HomeOf(client.Role.Card.RoleId));
        Headless.Until(static () => (bool)LuaInstance.luaEnv.Run("return require 'Building'.setting ~= nil")[0]!);
        // Zip pairs these with the choices by position: 1 plays the waltz, 2 the jig and 0 the
        // usual music of the home. Since 0 comes last, the way back from a chosen tune is tested
        // too.
        string[] music = ["new_QZ/BGM/box_waltz", "new_QZ/BGM/box_jig", SoundEvent.BGMHome];
        foreach (var (choice, expected) in new[] { 1, 2, 0 }.Zip(music))
        {
            // With two dollar signs, single braces remain Lua tables and only the double ones
            // insert the choice. The script dispatches the change event itself after setting the
            // index.
            LuaInstance.luaEnv.Run($$"""
                local wnd = uiMgr:OpenWindow('HomeSettingWnd', false, { name = '', setting = require 'Building'.setting })
                local box = wnd:Child 'bgm_id'
                box.SelectedIndex = {{choice}}
                box:Dispatch 'onChanged'
                wnd:Close()
                """);
            // Looks at all three tunes, so the previous one must have stopped as well.
            Headless.Until(() => music.Where(IsPlaying).SequenceEqual([expected]), expected);
        }

        static bool IsPlaying(string music) => SoundManager.Instance.BPlaying(SoundManager.Instance.m_StageCamera, music);
    });

    [Fact]
    public void Structure_ChangesItsLooks() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm();
        using var ann = new PlayerAtHome(world.Realm, """
            { "bag": [ { "kind": "log", "place": 1, "count": 4 }, { "kind": "cutgrass", "place": 2, "count": 10 }, { "kind": "rope", "place": 3 } ] }
            """);
        Assert.Equal([Done], ann.Build((Bed, 200, 200)));
        Headless.Until(() => ann.VisibleStructures().Length == 1);
        uint bed = ann.VisibleStructures()[0].Id;

        // The bed has two skins with these ids.
        Assert.Equal([4, 5], ann.Request(ClientMessageID.ClientBuildskinReq, new Client_Buildskin_Req { ObjId = bed },
            ServerMessageID.ServerBuildskinRsp, Server_Buildskin_Rsp.Parser).SkinId);
        const int UnknownSkin = 1;
        // The name of another structure's look is refused before a skin of the bed is accepted.
        foreach (var (skin, result) in new[] { ("farmhouse", UnknownSkin), ("bed_plum", Done) })
        {
            Assert.Equal(result,
                ann.Request(ClientMessageID.ClientChangeBuildskinReq, new Client_Change_Buildskin_Req { ObjId = bed, SkinName = skin },
                ServerMessageID.ServerChangeBuildskinRsp, Server_Change_Buildskin_Rsp.Parser).ErrorCode);
        }
        // Reads the id from the visible structure again, so the check doesn't rely on the bed
        // keeping its id when its look changes.
        Headless.Until(() => ann.VisibleStructures() is [var built] && ann.Entities[built.Id].Build == "bed_plum");

        // It keeps its looks in the store.
        ann.Build(new Client_Home_Build_Req
        {
            Recycle = { new Client_Home_Build_Req.Types.recycleinfo { ObjId = ann.VisibleStructures()[0].Id } },
        });
        // The bed must be gone before it is placed again, or else the last check could be met by
        // the old one.
        Headless.Until(() => ann.VisibleStructures() is []);
        // The request contains only the kind and the place, so the plum look can only come from
        // the store.
        ann.Build(new Client_Home_Build_Req { Place = { new Client_Home_Build_Req.Types.buildinfo { BuildingId = Bed, X = 200, Z = 200 } } });
        Headless.Until(() => ann.VisibleStructures() is [var placed] && ann.Entities[placed.Id].Build == "bed_plum");
    });

    /// <summary>Sunshine is shown by the client alone.</summary>
    [Fact]
    public void Sunshine_StaysAtHome() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        client.Player.Call("GoHome()");
        client.AwaitRoom(Realm.HomeOf(client.Role.Card.RoleId));
        Headless.Until(static () => (bool)LuaInstance.luaEnv.Run("return require 'Building'.setting ~= nil")[0]!);
        // Weather 4 is what the client shows as sunny.
        LuaInstance.luaEnv.Run("require('Net').Send('Client_Update_HomeSetting_Req', { setting = { weather_id = 4, day_night_id = 0, bgm_id = 0 } })");
        Headless.Until(static () => HomeWeather == WeatherData.HomeWeatherType.sunny);
        client.Player.Call("ChangeRoom 'meadow'");
        client.AwaitRoom(Realm.FirstRoom);
        client.Player.Await("room");
        // HomeWeather is null without a weather object, so this also requires that the new room
        // has one.
        Assert.Equal(WeatherData.HomeWeatherType.none, HomeWeather);
    });

    static WeatherData.HomeWeatherType? HomeWeather => WeatherManager.Instance.WeatherObj?.HomeWeather;

    static TestRealm StartWithYards() => new(
        new Terrain(PackedMaps.Read("yard.bytes"), PackedMaps.Read("yard.json"), PackedMaps.Read("yard_workable.json")), terrain: null);

    /// <summary>
    /// The result can differ from what was sent, as unknown weather is ignored.
    /// </summary>
    static HomeSettingInfo ChangeSettings(PlayerAtHome ann, HomeSettingInfo settings) => ann.Request(
        ClientMessageID.ClientUpdateHomeSettingReq, new Client_Update_HomeSetting_Req { Setting = settings },
        ServerMessageID.ServerUpdateHomeSettingRsp, Server_Update_HomeSetting_Rsp.Parser).Setting;
}
