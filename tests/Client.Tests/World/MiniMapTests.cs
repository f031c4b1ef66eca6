/*
 * Checks the minimap of a client that has entered a room: its fog, its size, its icons and the
 * player's arrow. Most tests send a server message and read the result from the generator behind
 * Map, while Grid gives the size and offsets of the land. Marks take the other way, as messages
 * from the client, so their test has to wait for the server's response. Two tests also use Lua,
 * one for the table that links icons to UI objects and one to ask the map's view for the arrow's
 * angle.
 */
using System.Numerics;
using Engine.Scripting;
using Engine.Ui;
using Google.Protobuf;
using Tovrin;

namespace Game.Tests;

public sealed class MiniMapTests
{
    /// <summary>
    /// Filled by the event handlers of the test for icons. It is a field because static lambdas
    /// can't capture a local variable.
    /// </summary>
    static readonly List<string> received = [];

    static MiniMapGenerator Map => GameApp.Instance.LevelManager!.WorldMap!.MiniMap!;

    static WorldMapGenerator Grid => GameApp.Instance.LevelManager!.WorldMap!.WorldMapManager.worldGen!;

    [Fact]
    public void ExploredTiles_AreVisibleOnTheMap() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var grid = Grid;
        Assert.True(Map.IsSeen(0, 0));
        // Tiles are counted from the middle of the land here, so the negative offsets are the very
        // first tile, in a corner.
        Assert.False(Map.IsSeen(-grid.OffsetX, -grid.OffsetY));

        // The lowest bit is for the second tile, because the server counts tiles from 1. The additional byte is ignored.
        client.SendFromServer((ServerMessageID.ServerMiniMapIconCover, new Server_MiniMap_Icon_Cover { CoverList = ByteString.CopyFrom(Zlib.Pack([1, 0])) }));
        // The byte 1 has only its lowest bit set, so the second tile of the first row appears, one
        // to the right of the corner.
        Assert.True(Map.IsSeen(1 - grid.OffsetX, -grid.OffsetY));
        // The other end of the same row stays hidden, so the message hasn't uncovered the whole
        // row.
        Assert.False(Map.IsSeen(grid.OffsetX - 1, -grid.OffsetY));
        Assert.InRange(Map.Known, 0.001f, 0.99f);
    });

    [Fact]
    public void EnlargedLand_FitsOnTheMap() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        // Kept in a variable, because Map.Side itself grows below and the checks need the old
        // value.
        int side = Map.Side;
        (Grid.MapWidth, Grid.MapHeight) = (side + 10, side + 10);
        // The grid must have its new size before this call. The tile uncovered afterwards is side
        // / 2 + 4 from the middle: outside the old map, which ended at side / 2, but inside the
        // new one, which ends at side / 2 + 5.
        GameApp.Instance.LevelManager!.WorldMap!.WorldMapManager.worldPainter!.ResizeMap(offline: false, resizeType: 4);
        Map.PaintAll();
        Map.UnCoverFog(side / 2 + 4, side / 2 + 4);
        Assert.Equal((side + 10, true), (Map.Side, Map.IsSeen(side / 2 + 4, side / 2 + 4)));
    });

    [Fact]
    public void MapIcons_AppearAndStackInOrder() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        GameApp.Instance.FairyManager.AddPackage("MiniMap", "MiniMap");
        GameEvents.LevelMsg_OnAddIcon.Add(static icon => received.Add($"{icon.type} {icon.id} added"));
        GameEvents.LevelMsg_OnDeleteIcon.Add(static icon => received.Add($"{icon.type} {icon.id} removed"));
        var icons = new Server_Notify_Icon_Appear();
        // The layers arrive out of order, so the order in the mesh can't come from the order of
        // arrival. The second icon, in layer 1, is the one that is removed later.
        foreach (int layer in new[] { 3, 1, 2 })
        {
            icons.Icon.Add(new IconInfo
            {
                Icontype = (int)MiniMapIcon.IconType.Normal, Id = layer, X = layer * 500, Iconname = "berries.png", Priority = layer,
            });
        }
        icons.Icon.Add(new IconInfo { Icontype = (int)MiniMapIcon.IconType.Flag, Id = 5 });
        client.SendFromServer(
            (ServerMessageID.ServerNotifyIconAppear, icons),
            (ServerMessageID.ServerInstanceTeamMemberPositionNtf,
                new Server_Instance_Team_Member_Position_Ntf { Roleid = 9, Position = new position32 { X = 400 } }),
            (ServerMessageID.ServerInstanceTeamMemberLeaveNtf, new Server_Instance_Team_Member_Leave_Ntf { Memberid = 9 }),
            (ServerMessageID.ServerNotifyIconDisappear, new Server_Notify_Icon_Disappear { Icon = { icons.Icon[1] } }));
        // Normal icons raise neither event, though three of them appear and one disappears.
        Assert.Equal(["Flag 5 added", "Player 9 added", "Player 9 removed"], received);

        // Normal icons are drawn together, as a mesh with four corners for each. The icon in layer 1 has disappeared.
        Assert.Equal([2, 2, 2, 2, 3, 3, 3, 3], Map.NormalIconImage.customMeshInfo!.Select(static corner => corner.priority));
        // The list has just the flag: normal icons aren't kept in it, and the player's icon went
        // when the member left.
        Assert.Equal(5, Assert.Single(Map.MiniMapIconList).id);
    });

    [Fact]
    public void MapMarks_AreSavedByTheServer() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        // The server ignores invalid positions.
        Send(new Client_Set_Flag_Icon { X = float.NaN }, ClientMessageID.ClientSetFlagIcon);
        // Sent after the invalid mark, so if the server had accepted that one, the mark found
        // below would have the wrong position.
        Send(new Client_Set_Flag_Icon { X = 8, Z = -4 }, ClientMessageID.ClientSetFlagIcon);
        Headless.Until(static () => Map.MiniMapIconList.Length == 1);
        var mark = Map.MiniMapIconList[0];
        // Icons have their position in hundredths of a unit, with the world's z as the second
        // coordinate.
        Assert.Equal(new GridPoint(800, -400), mark.pos);
        // The request to set the mark had no id, so the id has to be read from the mark that came
        // back.
        var removed = new IconInfo { Icontype = (int)MiniMapIcon.IconType.Flag, Id = mark.id };
        Send(new Client_Notify_Icon_Disappear { Icon = { removed } }, ClientMessageID.ClientNotifyIconDisappear);
        Headless.Until(static () => Map.MiniMapIconList.Length == 0);

        static void Send(IMessage message, ClientMessageID id) => GNetUtil.SendNetMessage((uint)id, message, GGameTcpConnect.Name);
    });

    [Fact]
    public void MapIcons_FollowTheirUnits() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        const int Movable = (int)MiniMapIcon.IconType.Movable;
        // In hundredths of a unit, the first icon is 4 units from the origin and the second 900,
        // which is far enough to be hidden below.
        client.SendFromServer((ServerMessageID.ServerNotifyIconAppear, new Server_Notify_Icon_Appear
        {
            Icon = { new IconInfo { Icontype = Movable, Id = 5, X = 400 }, new IconInfo { Icontype = Movable, Id = 6, X = 90_000 } },
        }));
        client.SendFromServer((ServerMessageID.ServerMovableIcon, new Server_Movable_Icon
        {
            Data = { new MoveInfo { Oldx = 400, Icon = new IconInfo { Icontype = Movable, Id = 5, X = 800 } } },
        }));
        using var env = new LuaEnv(new ExportedTypes([]));
        // The table's keys are the icon objects themselves, and its values are the UI objects that
        // RefreshAllIconPos moves and hides.
        var objects = (LuaTable)env.Run("return {}", "test")[0]!;
        var (near, far, me) = (new GObject(), new GObject(), new GObject());
        (objects[Map.GetMapIconById(5)!], objects[Map.GetMapIconById(6)!]) = (near, far);
        Map.RefreshAllIconPos(objects, me, hideFar: true);
        Assert.Equal((true, false), (near.Visible, far.Visible));
        // The icon appeared at 4 units and was moved to 8, so this fails if the move was ignored.
        Assert.Equal(Map.WorldPos2Mini(new Vector3(8, 0, 0)), new Vector2(near.X, near.Y));
        Assert.Equal(Map.WorldPos2Mini(GameApp.Instance.UnitManager.PlayerPosition!.Value), new Vector2(me.X, me.Y));

        // The server can also move a quest's NPC who is out of view. While the quest is in progress, the NPC's icon is "quest2".
        client.SendFromServer((ServerMessageID.ServerTaskScheduleNtf, new Server_TaskSchedule_Ntf
        {
            Tasks = { new Task_Entry { TaskId = 2007, ObjectiveId = "spear", Status = (int)TaskState.InProgress } },
        }));
        // The second message names the same NPC again. It must move the icon: a second one would
        // make Assert.Single fail.
        foreach (int x in new[] { 50, 60 })
        {
            client.SendFromServer((ServerMessageID.ServerTaskCreateNpcNtf,
                new Server_TaskCreateNpc_Ntf { List = { new TaskCreateNpc { Name = "hunter", X = x } } }));
            Assert.Equal(x * 100, Assert.Single(Map.MiniMapIconList, static icon => icon.iconName == "quest2").pos.x);
        }
    });

    /// <summary>The map turns with the camera: its top is the direction in which the camera looks.</summary>
    [Fact]
    public void MapArrow_ShowsThePlayersDirection() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var player = GameApp.Instance.UnitManager.Self!;
        foreach (int yaw in new[] { 0, 45, 180 })
        {
            GameApp.Instance.LevelManager!.CameraCtrl!.CameraTargetRotation = yaw;
            // The angles are the player's direction in the world, clockwise from the z axis, and
            // don't depend on the camera.
            foreach (var (direction, clockwise) in new[] { (Vector3.UnitZ, 0), (Vector3.UnitX, 90), (-Vector3.UnitZ, 180), (-Vector3.UnitX, 270) })
            {
                player.Face2TargetPos(player.Skin!.Position + direction);
                // The arrow's angle is relative to the top of the map, so adding the yaw gives the
                // direction in the world. The 720 keeps the sum positive, because a remainder in
                // C# takes the sign of the dividend. Facing the x axis at yaw 45, the arrow is at
                // 45, and 45 + 45 + 720 = 810 leaves 90.
                double shown = Convert.ToDouble(LuaInstance.luaEnv.Run("return require('MapView').PlayerDirection()")[0]);

                // Both sides contain the yaw, so that a failure shows it.
                Assert.Equal((yaw, clockwise), (yaw, (int)Math.Round(shown + yaw + 720) % 360));
            }
        }
    });
}
