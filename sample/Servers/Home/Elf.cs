using System.Numerics;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>
/// A gloombell lives at each home; messages call it the elf. Once a day, it has a gift for each player who greets it, until it runs out of
/// gifts.
/// </summary>
sealed class Elf(Room room, PlayerActions actions, Inventory inventory, Quests quests) : RoomSystem
{
    const int GiftsPerDay = 5;

    static readonly string[] gifts = ["seeds", "feather", "thread"];

    /// <summary>The characters who got a gift.</summary>
    readonly Daily<HashSet<ulong>> greeted = room.Record.Part<Daily<HashSet<ulong>>>("elf");

    public override void Start()
    {
        room.Add(new Gloombell());
        actions.On(Com_Actions.NpcInteraction, (player, entity, _) => entity is Gloombell && Greet(player));
    }

    public int GiftsLeft => GiftsPerDay - greeted.On(room.Day).Count;

    public bool HasGiftFor(Player player) => GiftsLeft > 0 && !greeted.On(room.Day).Contains(player.RoleId);

    /// <summary>Handles the gloombell's quests and gives the player a gift, or the time when the next one is available.</summary>
    bool Greet(Player player)
    {
        if (Quests.ReadyToHandIn(player, Gloombell.Name) is { } done)
            quests.Finish(player, done);
        else if (Quests.OfferedBy(player, Gloombell.Name) is { } offered)
            quests.Accept(player, offered);
        if (!HasGiftFor(player))
        {
            player.Send(ServerMessageID.ServerHomeSpawnTime, new Server_Home_Spawn_Time { Spawntime = (ulong)room.NextDay });
            return true;
        }
        ulong role = player.RoleId;
        greeted.On(room.Day).Add(role);
        room.Save();
        string gift = gifts[Random.Shared.Next(gifts.Length)];
        inventory.GiveOrDrop(player, gift, 1);
        room.Broadcast(ServerMessageID.ServerGetElfRewardRsp, new Server_Get_Elf_Reward_Rsp { Roleid = (int)role });
        player.Send(ServerMessageID.ServerHomeItemToast, new Server_Home_Item_Toast
        {
            Toast = { new Server_Home_Item_Toast.Types.ItemToast { Id = (int)ItemKind.Of(gift).Id, Num = 1 } },
        });
        return true;
    }

    sealed class Gloombell() : StaticEntity(new Vector2(-2.5f, 8.5f))
    {
        public const string Name = "gloombell";

        /// <summary>The client's id for this NPC.</summary>
        const int NpcId = 5;

        const int SouthWest = 135;

        public override bool BlocksBuilding => false;

        public override IReadOnlyList<Com_Actions> Actions => [Com_Actions.NpcInteraction];

        protected override IReadOnlyList<Com_Actions> GuestActions => Actions;

        protected override string Figure => Name;

        protected override void Describe(Common_Creature creature)
        {
            (creature.Prefab, creature.Animname, creature.AnimIsloop, creature.NpcConfigid) = (Figure, CreatureKind.Idle, true, NpcId);
            creature.Prop.PropertyInt.Add(
            [
                CharacterAppearance.Value(Property.PropFaced, CharacterAppearance.FromFourSides),
                CharacterAppearance.Value(Property.PropRotation, SouthWest),
                CharacterAppearance.Value(Property.PropShadowsize, 200),
            ]);
        }
    }
}
