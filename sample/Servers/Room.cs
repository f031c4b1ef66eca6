using System.IO.Compression;
using Google.Protobuf;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>A meadow on which players see each other walk.</summary>
sealed class Room(string id)
{
    public const string PlayerPrefab = "halvek";

    /// <summary>Tiles along each side; the middle is where the world's axes meet.</summary>
    const short Size = 64;

    /// <summary>By room: the map among the client's own files. Other rooms send theirs.</summary>
    static readonly Dictionary<string, int> maps = new() { [Realm.FirstRoom] = 1 };

    const ushort Grass = 6;
    /// <summary>Players are drawn so.</summary>
    const int FromFourSides = 1;

    const uint FirstObject = 1001;

    /// <summary>Unless the role has another colour.</summary>
    static readonly AvatarColor brownHair = new() { Part = 1, R = 112, G = 66, B = 40 };

    /// <summary>How far a player is heard of between two reports: hundredths of a step in a second.</summary>
    public const int WalkSpeed = 600;

    /// <summary>Where clients let their player look at first.</summary>
    const int FirstTurn = 90;

    /// <summary>Where each player's object is known by its number, and looks in some direction.</summary>
    readonly Dictionary<Peer, (RoleRecord Role, uint Object, int Turn)> present = [];

    public string Id => id;

    /// <summary>Everything a client needs to build the room around its player.</summary>
    public Server_Enter_Room_Rsp Describe(RoleRecord role) => new()
    {
        Player = new Role { Comm = Creature(role, ObjectOf(role), FirstTurn) },
        Roomid = id,
        Roomtype = WorldType.WorldCommon,
        Masterroleid = 0,
        Mapid = maps.GetValueOrDefault(id),
        World = maps.ContainsKey(id) ? null : new WorldInfo { Width = Size, Height = Size, Tiles = Meadow() },
        RoleExtra = new RoleExtra { Diamond = 1 },
        CameraRotation = 45,
        StartTime = (int)DateTimeOffset.UtcNow.ToUnixTimeSeconds(),
    };

    /// <summary>The player stands in the room: those who are there see it come, and it sees them.</summary>
    public void Add(Peer peer, RoleRecord role)
    {
        Remove(peer);
        uint number = ObjectOf(role);
        foreach (var (other, (otherRole, otherNumber, turn)) in present)
        {
            peer.Send(ServerMessageID.ServerCreatureAppear, Appear(otherRole, otherNumber, turn));
            other.Send(ServerMessageID.ServerCreatureAppear, Appear(role, number, FirstTurn));
        }
        present.Add(peer, (role, number, FirstTurn));
    }

    public void Remove(Peer peer)
    {
        if (!present.Remove(peer, out var gone))
            return;
        var message = new Server_Creature_Disappear { ObjId = gone.Object, Reason = 1 };
        Tell(peer, ServerMessageID.ServerCreatureDisappear, message);
    }

    public void Move(Peer peer, RoleRecord role, Client_Role_Move move)
    {
        (role.X, role.Z) = (move.X, move.Z);
        int turn = move.Direction / 100;
        if (present.TryGetValue(peer, out var moved))
            present[peer] = moved with { Turn = turn };
        const int Walks = 0;
        const int Stops = 2;
        const int GoesTo = 3;
        Tell(move.IsIdle ? Stops : Walks);

        // Others have walked it on until they heard this.
        if (move.IsIdle)
            Tell(GoesTo);

        void Tell(int type) => this.Tell(peer, ServerMessageID.ServerPosSync, new Server_Pos_Sync
        {
            ObjId = ObjectOf(role),
            X = move.X,
            Z = move.Z,
            Direction = turn,
            Speed = WalkSpeed,
            Type = type,
        });
    }

    void Tell(Peer except, ServerMessageID what, IMessage message)
    {
        foreach (var other in present.Keys)
        {
            if (other != except)
                other.Send(what, message);
        }
    }

    static uint ObjectOf(RoleRecord role) => FirstObject + (uint)(role.Card.RoleId % 90000);

    static Server_Creature_Appear Appear(RoleRecord role, uint number, int turn) =>
        new() { Creature = Creature(role, number, turn), X = role.X, Z = role.Z };

    static Common_Creature Creature(RoleRecord role, uint number, int turn) => new()
    {
        UserId = (long)role.Card.RoleId,
        Name = role.Card.Name,
        Type = 1,
        UserObjId = number,
        Prefab = PlayerPrefab,
        PhysicsRange = 50,
        CollidesType = 1024,
        Prop = new Server_Prop
        {
            ObjId = number,
            Avatar = LookOf(role.Card),
            PropertyInt =
            {
                Value(Property.PropHealthCurrent, 100),
                Value(Property.PropHealthMax, 100),
                Value(Property.PropHungerCurrent, 100),
                Value(Property.PropHungerMax, 100),
                Value(Property.PropSanityCurrent, 200),
                Value(Property.PropSanityMax, 200),
                Value(Property.PropPosX, role.X),
                Value(Property.PropPosZ, role.Z),
                Value(Property.PropRotation, turn),
                Value(Property.PropSpeed, WalkSpeed),
                Value(Property.PropShadowsize, 200),
                Value(Property.PropFaced, FromFourSides),
            },
        },
        Animupdate = new Server_AnimState_Update { ObjId = number, Build = "player_nude" },
    };

    /// <summary>As its player has chosen. The tables number what is worn by its place: hats, place 6, begin with 61.</summary>
    static Avatar LookOf(Role_Base_Info card)
    {
        var look = new Avatar { ModId = card.ModId, Avatarcolor = { brownHair, card.Avatarcolor } };
        foreach (var worn in card.Avatarstate.Where(part => part.State))
            look.Avatarlist.Add(new AvatarSkin { Part = (uint)worn.SkinId / 10, Value = (uint)worn.SkinId });
        return look;
    }

    static Property_Info_int Value(Property property, int value) => new() { Type = property, Value = value };

    static ByteString Meadow()
    {
        using var packed = new MemoryStream();
        using (var writer = new BinaryWriter(new ZLibStream(packed, CompressionLevel.Optimal)))
        {
            writer.Write("MAP0"u8);
            writer.Write(Size);
            writer.Write(Size);
            for (int i = 0; i < Size * Size; i++)
                writer.Write(Grass);
        }
        return ByteString.CopyFrom(packed.ToArray());
    }
}
