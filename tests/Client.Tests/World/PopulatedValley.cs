using System.Numerics;
using Engine;
using Play;
using Servers;
using SquaredUnits;
using Tovrin;

namespace Game.Tests;

/// <summary>A player in the first room, with all its creatures and rules.</summary>
sealed class PopulatedValley : IDisposable
{
    readonly LocalWorld servers;
    readonly RoleRecord role;
    Vector3 place;

    /// <param name="roleParts">
    /// Additional JSON for the character's record, without braces. The "place" of an item is its slot, and "left" is its condition in
    /// percent.
    /// </param>
    /// <param name="room">
    /// The record of the room. Its "days" are the world's time in seconds: a day has 1200; dusk begins at 480, the night at 840.
    /// </param>
    public PopulatedValley(Vector2 start = default, string roleParts = "", string room = "{}")
    {
        using (var database = new Database(Folder))
        {
            SavedWorld.Write(database, ("Willowmere/rooms/meadow", room), ("Willowmere/roles/7001", $$"""
                {
                    "account": "ann", "card": { "roleId": "7001", "name": "Ann", "modId": 2 }, "room": "meadow",
                    "x": {{(int)(start.X * 100)}}, "z": {{(int)(start.Y * 100)}} {{(roleParts == "" ? "" : "," + roleParts)}}
                }
                """));
            new AccountStore(database).SignUp("ann", "secret", hashRounds: 1);
        }
        servers = new LocalWorld(Folder, new TestClock(), PackedMaps.Read);
        LoginServices.Public = servers.Login.Url;
        Player = new LoginDriver();
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerCreatureAppear, e =>
        {
            var appear = (Server_Creature_Appear)e.Data!;
            Entities[appear.Creature.UserObjId] = (appear.Creature.Prefab, new Vector2(appear.X, appear.Z) / 100);
        });
        GNetManager.Instance.AddNetMsgReceiver(
            (uint)ServerMessageID.ServerCreatureDisappear, e => Entities.Remove(((Server_Creature_Disappear)e.Data!).ObjId));
        role = servers.Realms[0].Players.RolesOf("ann")[0];
        place = new Vector3(role.X, 0, role.Z) / 100;
    }

    public LoginDriver Player { get; }

    public Realm Realm => servers.Realms[0];

    /// <summary>The entities that the player sees, by id, with the positions where they appeared.</summary>
    public Dictionary<uint, (string Prefab, Vector2 Place)> Entities { get; } = [];

    public static string Folder => Path.Combine(Folders.Persistent, "world");

    /// <summary>The saved record of the room.</summary>
    public static string RoomRecord => SavedWorld.Read(Folder, "Willowmere/rooms/meadow");

    public static uint Nearest(string prefab, Com_Actions action = 0) =>
        SquaredUnitManager.Instance.FindNearestActionPrefab(prefab, action)?.ID ?? 0;

    /// <returns>The entity's id, or 0 if there is no such entity at this position.</returns>
    public uint EntityAt(string prefab, float x, float z) => Entities
        .FirstOrDefault(entity => entity.Value.Prefab == prefab && Vector2.Distance(entity.Value.Place, new Vector2(x, z)) < 0.02f).Key;

    /// <summary>Walks to a position in steps. The player stops after each step, and reports it to the server.</summary>
    public void WalkTo(Vector3 goal)
    {
        const float Seconds = 0.3f;
        const float MaxStep = 6 * Seconds;
        while (place != goal)
        {
            Headless.FrameWithServer(Seconds);
            var offset = goal - place;
            place = offset.Length() < MaxStep ? goal : place + Vector3.Normalize(offset) * MaxStep;
            var step = new Client_Role_Move { X = (int)(place.X * 100), Z = (int)(place.Z * 100), IsIdle = true };
            GameApp.Instance.ConnectManager.SendNetMessage(step);

            // If several steps arrived late and at the same time, the server would reject them as too fast.
            Headless.Until(() => (role.X, role.Z) == (step.X, step.Z));
        }
    }

    public float DistanceTo(Vector3 other) => Vector3.Distance(place, other);

    /// <summary>Requests an action and waits for the response.</summary>
    public int DoAction(Com_Actions action, uint target)
    {
        Server_Play_Action_Rsp? response = null;
        void OnMessage(GEvent e) => response = ((Server_Play_Action_Rsp)e.Data!).Clone();
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerPlayActionRsp, OnMessage);
        GameApp.Instance.ConnectManager.SendNetMessage(new Client_Play_Action_Req { ActionType = action, TargetObjId = (int)target });
        Headless.Until(() => response != null);
        GNetManager.Instance.RemoveNetMsgReceiver((uint)ServerMessageID.ServerPlayActionRsp, OnMessage);
        return response!.Errorcode;
    }

    public void Dispose() => servers.Dispose();
}
