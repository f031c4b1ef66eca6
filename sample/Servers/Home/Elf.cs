using System.Numerics;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>A gloombell that has moved in with the home. It has something for whoever greets it, once a day, until it has no more.</summary>
sealed class Elf : RoomSystem
{
    /// <summary>For all together, on each day.</summary>
    const int Most = 5;

    static readonly string[] gifts = ["seeds", "feather", "thread"];

    readonly Room room;
    readonly Belongings belongings;
    readonly Errands errands;

    /// <summary>Roles that have something from it.</summary>
    readonly Daily<HashSet<ulong>> greeted;

    public Elf(Room room, Deeds deeds, Belongings belongings, Errands errands)
    {
        (this.room, this.belongings, this.errands) = (room, belongings, errands);
        greeted = room.Record.Part<Daily<HashSet<ulong>>>("elf");
        room.Add(new Gloombell());
        deeds.On(Com_Actions.NpcInteraction, (player, entity, _) => entity is Gloombell && Greet(player));
    }

    /// <summary>So many gifts it still has.</summary>
    public int Left => Most - greeted.On(room.Day).Count;

    public bool HasOneFor(Player player) => Left > 0 && !greeted.On(room.Day).Contains(player.Role.Card.RoleId);

    /// <summary>Who greets it in vain hears when it has something again.</summary>
    bool Greet(Player player)
    {
        if (errands.ReadyFor(player, Gloombell.Name) is { } done)
            errands.Finish(player, done);
        else if (Errands.OfferedBy(player, Gloombell.Name) is { } wish)
            errands.Take(player, wish);
        if (!HasOneFor(player))
        {
            player.Send(ServerMessageID.ServerHomeSpawnTime,
                new Server_Home_Spawn_Time { Spawntime = (ulong)((room.Day + 1) * TimeSpan.SecondsPerDay) });
            return true;
        }
        ulong role = player.Role.Card.RoleId;
        greeted.On(room.Day).Add(role);
        room.Save();
        string gift = gifts[Random.Shared.Next(gifts.Length)];
        belongings.GiveOrDrop(player, gift, 1);
        player.Send(ServerMessageID.ServerHomeItemToast, new Server_Home_Item_Toast
        {
            Toast = { new Server_Home_Item_Toast.Types.ItemToast { Id = (int)Good.Of(gift).Id, Num = 1 } },
        });
        room.Broadcast(ServerMessageID.ServerGetElfRewardRsp, new Server_Get_Elf_Reward_Rsp { Roleid = (int)role });
        return true;
    }

    /// <summary>It makes room for whatever is built.</summary>
    sealed class Gloombell() : StaticEntity(new Vector2(-2.5f, 8.5f))
    {
        public const string Name = "gloombell";

        /// <summary>As clients number those who have wishes.</summary>
        const int Person = 5;

        const int TowardsPlayers = 135;

        public override bool BlocksBuilding => false;

        public override IReadOnlyList<Com_Actions> Actions => [Com_Actions.NpcInteraction];

        protected override IReadOnlyList<Com_Actions> GuestActions => Actions;

        protected override string Figure => Name;

        protected override void Describe(Common_Creature creature)
        {
            (creature.Prefab, creature.Animname, creature.AnimIsloop, creature.NpcConfigid) = (Figure, Kind.Idle, true, Person);
            creature.Prop.PropertyInt.Add(
            [
                Figures.Value(Property.PropFaced, Figures.FromFourSides), Figures.Value(Property.PropRotation, TowardsPlayers),
                Figures.Value(Property.PropShadowsize, 200),
            ]);
        }
    }
}
