using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// A run through the dungeon, floor by floor, with a camp after each floor. All players of a run are always in the same dungeon room.
/// When they move on, they stay in the same room of the server, which becomes the next dungeon room.
/// </summary>
sealed class DungeonRun(Room room, DungeonRoomContents contents, DungeonResults results, Vitals vitals) : RoomSystem
{
    /// <summary>A text id in the client's tables.</summary>
    const int OthersArePlaying = 85029;

    /// <summary>The client's id of the effect for dripping water.</summary>
    const uint Wet = 1;

    /// <summary>Where players arrive in the camp: beside the fire in its centre, so that the exit isn't behind the buttons of the window.</summary>
    static readonly Vector2 campPosition = DungeonRoom.Camp.Size.Middle - new Vector2(1.5f, 1.5f);

    readonly DungeonRunRecord record = room.Record.Part<DungeonRunRecord>("cellar");

    /// <summary>Not used in the camp.</summary>
    DungeonFloor floor = CreateFloor(room.Record.Part<DungeonRunRecord>("cellar"));

    /// <summary>Whether the owner has chosen another run, but joins the current one because others are still playing.</summary>
    bool mustChoiceWait;

    public DungeonRoom CurrentRoom { get; private set; } = DungeonRoom.Camp;

    public override void Start()
    {
        // Clients receive the room's type before they join it.
        if (record.IsInCamp)
            room.Type = WorldType.WorldCamp;
        room.On(ClientMessageID.ClientRoguelikeResetFloor, Client_Roguelike_Reset_Floor.Parser, (player, _) =>
        {
            if (player.RoleId == room.Owner && !record.IsInCamp)
                ResetFloor();
        });
        contents.Killed += OnKilled;
        vitals.Respawned += ReturnToEntry;
    }

    public override void Populate()
    {
        var savedRoom = floor.Find(record.Chamber) ?? DungeonRoom.Camp;
        BecomeRoom(savedRoom, savedRoom.Size.Middle);
    }

    /// <summary>
    /// Starts a new run if the owner has chosen another dungeon or difficulty, or has finished the last run. While guests are still playing,
    /// the run goes on, unless they are in the owner's team, which has agreed to the choice.
    /// </summary>
    public override void SetUp(Player player)
    {
        if (room.Realm.Players.Find(room.Owner) is not { } owner || player.Role != owner && results.IsPlaying(owner))
            return;
        var chosen = Dungeons.ChosenBy(owner);
        bool isChosen = chosen == (record.Dungeon, record.Level);
        var guests = room.Realm.PlayersOnline.Where(role => role != owner && results.IsPlaying(role));
        bool startsOver = isChosen ? record.IsOver && !guests.Any() : guests.All(role => room.Realm.Teams.Leads(room.Owner, role.Card.RoleId));
        mustChoiceWait = !isChosen && !startsOver;
        if (!startsOver)
            return;
        (record.Dungeon, record.Level) = chosen;
        StartOver();
    }

    /// <summary>Newcomers to a run arrive in the centre or, in the camp, beside the fire. Guests stand beside the owner.</summary>
    public override void Prepare(Player player)
    {
        ulong role = player.RoleId;
        float aside = role == room.Owner ? 0 : role % 2 == 0 ? 1 : -1;
        if (player.Role is { X: 0, Z: 0 } || !record.Won.ContainsKey(role))
            player.Role.SetPosition((record.IsInCamp ? campPosition : CurrentRoom.Size.Middle) + new Vector2(aside, 0));
    }

    public override void Enter(Player player)
    {
        if (!record.IsInCamp)
            SendRoom(player);
        player.Send(ServerMessageID.ServerWorldMoistureNtf, new Server_World_Moisture_Ntf
        {
            WorldMoisture = new WorldMoisture { PrecipType = CurrentRoom.IsWet ? "rain" : "none" },
        });
        if (player.RoleId != room.Owner)
        {
            room.Realm.SetVisited(room.Id, isVisited: true);
            return;
        }
        if (mustChoiceWait)
        {
            player.ShowMessage(OthersArePlaying);

            // Otherwise, the others would count as ready for the run that the owner wanted, and lose this one.
            Dungeons.Choose(player.Role, record.Dungeon, record.Level);
        }
        mustChoiceWait = false;
    }

    /// <summary>Takes the team into another room of the floor.</summary>
    public void MoveTo(DungeonRoom next, Vector2 position)
    {
        contents.Store();
        EnterRoom(next, position, isSame: true);
    }

    /// <summary>Takes the team from the floor's exit to the camp.</summary>
    public void FinishFloor()
    {
        contents.ClearFloor();
        record.FinishFloor(room.Now);
        EnterRoom(DungeonRoom.Camp, campPosition, isSame: false);
    }

    /// <summary>Takes the team from the camp to the next floor.</summary>
    public void LeaveCamp()
    {
        contents.Store();
        EnterFloor(isSame: false);
    }

    /// <summary>
    /// Starts another run. Guests who are still in the dungeon take part in it. Those who are offline continue in the valley, because nobody
    /// has asked them about this run.
    /// </summary>
    void StartOver()
    {
        foreach (var absent in room.Realm.Players.All.Where(role => role.Room == room.Id).Except(room.Realm.PlayersOnline).ToArray())
            room.Realm.EndVisit(absent);
        contents.ClearFloor();
        record.StartOver(room.Now);
        results.StartOver();
        EnterFloor(isSame: false);
    }

    /// <summary>Restarts the floor, with all its enemies.</summary>
    void ResetFloor()
    {
        contents.ClearFloor();
        vitals.ReviveAll();
        EnterFloor(isSame: true);
    }

    /// <summary>
    /// Called when a dead player hasn't waited for help and was revived where the team entered the room. If all others are dead, too, they
    /// are revived, and the team returns to the floor's entrance.
    /// </summary>
    void ReturnToEntry(Player player)
    {
        if (record.IsInCamp || CurrentRoom == floor.Entry || room.Players.Any(other => other != player && !other.IsGhost))
            return;
        vitals.ReviveAll();
        MoveTo(floor.Entry, floor.Entry.Size.Middle);
    }

    /// <param name="isSame">See <see cref="EnterRoom"/>.</param>
    void EnterFloor(bool isSame)
    {
        floor = CreateFloor(record);
        EnterRoom(floor.Entry, floor.Entry.Size.Middle, isSame);
    }

    /// <summary>The same record always gives the same floor.</summary>
    static DungeonFloor CreateFloor(DungeonRunRecord record)
    {
        var newFloor = new DungeonFloor(record.Floor, record.Seed + record.Floor);
        foreach (var dungeonRoom in newFloor.Rooms)
            dungeonRoom.IsDone |= record.Done.Contains(dungeonRoom.Id);
        return newFloor;
    }

    /// <summary>All players arrive side by side on the screen, because players who stand behind each other are hard to see.</summary>
    /// <param name="isSame">Whether the clients can keep the room that they have loaded.</param>
    void EnterRoom(DungeonRoom next, Vector2 position, bool isSame)
    {
        // The players leave first. Otherwise, they could see the next room's furniture appear in the old one.
        Player[] players = [.. room.Players];
        Array.ForEach(players, room.Leave);
        contents.Clear();
        BecomeRoom(next, position);
        int inward = Math.Sign(next.Size.Middle.X - position.X);
        foreach (var (index, player) in players.Index())
        {
            // In a row away from the side wall, or else by turns to the right and left.
            int place = inward != 0 ? index * inward : index % 2 == 0 ? -index / 2 : index / 2 + 1;
            room.Reenter(player, position + Vector2.UnitX * place * PlayerMovement.PlayerDistance, isSame);
        }
    }

    void BecomeRoom(DungeonRoom next, Vector2 position)
    {
        CurrentRoom = next;
        record.Chamber = next.Id;
        record.Seen.Add(next.Id);
        room.Type = record.IsInCamp ? WorldType.WorldCamp : WorldType.WorldRoguelikeServer;
        room.DungeonId = record.Dungeon;
        vitals.Portals = [position];
        contents.Fill(next, position, results.RewardReceivers);
        room.Save();
    }

    void OnKilled(Player killer)
    {
        bool isBoss = CurrentRoom.Kind == DungeonRoomKind.Boss;
        results.CountKill(killer, isBoss);
        if (contents.EnemiesLeft == 0)
        {
            CurrentRoom.IsDone = true;
            record.Done.Add(CurrentRoom.Id);
            if (isBoss)
                results.RewardBoss(CurrentRoom);
            room.Save();
        }
        foreach (var player in room.Players)
            SendDoors(player);
    }

    void SendRoom(Player player)
    {
        DungeonRoom[] visited = [.. floor.Rooms.Where(dungeonRoom => record.Seen.Contains(dungeonRoom.Id))];
        player.Send(ServerMessageID.ServerRoguelikeAimId, new Server_Roguelike_AimID
        {
            Room = CurrentRoom.Describe(),
            Path = { visited.Select(dungeonRoom => dungeonRoom.Describe()) },
            NextRoom =
            {
                CurrentRoom.Neighbours.Select(neighbour =>
                    new rogueLike_next_room { Doordir = (uint)neighbour.Key, Roomtype = (uint)neighbour.Value.Kind }),
            },
            MinimapData = { visited.Select(contents.DescribeIcons) },
            Envlist = { CurrentRoom.IsWet ? [Wet] : [] },
        });
        SendDoors(player);
        if (CurrentRoom.Kind == DungeonRoomKind.Boss && !CurrentRoom.IsDone)
            player.Send(ServerMessageID.ServerInstanceTeamBossSpawnNtf, new Server_Instance_Team_Boss_Spawn_Ntf { Prefab = contents.Boss.Prefab });
    }

    void SendDoors(Player player) => player.Send(ServerMessageID.ServerRoguelikeAimIdDoorStatus, new Server_Roguelike_AimID_Door_Status
    {
        Doorup = CurrentRoom.IsOpen(Side.Up), Doordown = CurrentRoom.IsOpen(Side.Down),
        Doorleft = CurrentRoom.IsOpen(Side.Left), Doorright = CurrentRoom.IsOpen(Side.Right),
        Roomfinish = CurrentRoom.IsDone, NeedKill = (uint)contents.EnemiesLeft,
    });
}
