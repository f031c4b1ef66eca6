using Tovrin;

namespace Servers;

/// <summary>Lets players mail items from the dungeon to themselves.</summary>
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

    /// <summary>Creates a letter that returns items to their owner. It has no sender.</summary>
    public static LetterContent CreateLetter(IEnumerable<Stack> items) =>
        new(Role: 0, From: "", Title: "", Content: "", [.. items.Select(item => item with { })]) { Table = Worm };

    /// <summary>
    /// Mails each item in the box to the player who put it there. Items without an owner go to the player who made the request.
    /// </summary>
    bool Send(Player player, Client_Roguelike_Mail request)
    {
        var bag = inventory.BagsOf(player).Opened;
        if (bag is not { Owner: Structure { Record.Kind: Box } box } || bag.Stacks.Count == 0
            || request.List.Any(item => item.Type != bag_type.Container || bag.At(item.Slot) == null))
            return false;
        foreach (var items in bag.Stacks.GroupBy(item => item.By == 0 ? player.RoleId : item.By))
            mail.MailItems(items.Key, items);

        structures.Remove(box, except: player); // This player's client removes the box after the animation of the worm.
        return true;
    }
}
