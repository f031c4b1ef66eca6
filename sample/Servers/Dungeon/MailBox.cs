using Tovrin;

namespace Servers;

/// <summary>Lets players mail items from the dungeon to themselves. Each player can do that once with a mailbox.</summary>
sealed class MailBox(Room room, Inventory inventory, Structures structures, MailDelivery mail) : RoomSystem
{
    const string Box = "bitten_mailbox";

    /// <summary>The key of the letter's text in letters.json.</summary>
    const string Worm = "worm";

    public override void Start()
    {
        room.On(ClientMessageID.ClientRoguelikeMail, Client_Roguelike_Mail.Parser, (player, request) =>
            player.Send(ServerMessageID.ServerRoguelikeMail, new Server_Roguelike_Mail { Ret = Send(player, request) ? Done : Rejected }));
    }

    /// <summary>The animation of the worm that takes the mailbox away.</summary>
    public override IEnumerable<string> Preload() => ["worm_delivery"];

    /// <summary>Each player has their own slots in the mailbox. Otherwise, the first one could fill it up, or mail what others put in.</summary>
    public override void Enter(Player player) => structures.Find(Box)?.AddShare(player);

    /// <summary>Creates a letter that returns items to their owner. It has no sender.</summary>
    public static LetterContent CreateLetter(IEnumerable<Stack> items) =>
        new(Role: 0, From: "", Title: "", Content: "", [.. items.Select(item => item with { })]) { Table = Worm };

    /// <summary>Mails everything that the player has put into the box.</summary>
    bool Send(Player player, Client_Roguelike_Mail request)
    {
        var bag = inventory.BagsOf(player).Opened;
        if (bag is not { Owner: Structure { Record.Kind: Box } box } || bag.Stacks.Count == 0
            || request.List.Any(item => item.Type != bag_type.Container || bag.At(item.Slot) == null))
            return false;
        mail.MailItems(player.RoleId, bag.Stacks);
        structures.RemoveFor(player, box);
        return true;
    }
}
