using Tovrin;

namespace Servers;

/// <summary>What players put into the box below the ground, and post, they find in a letter when they are back.</summary>
sealed class MailBox : RoomSystem
{
    const string Box = "bitten_mailbox";

    /// <summary>A letter has no more.</summary>
    public const int MaxItems = 6;

    /// <summary>A letter of the table.</summary>
    const string Worm = "worm";

    const int Done = 0;
    const int Rejected = 1;

    readonly Inventory inventory;
    readonly Structures structures;
    readonly MailDelivery mail;

    public MailBox(Room room, Inventory inventory, Structures structures, MailDelivery mail)
    {
        (this.inventory, this.structures, this.mail) = (inventory, structures, mail);
        room.On(ClientMessageID.ClientRoguelikeMail, Client_Roguelike_Mail.Parser, (player, request) =>
            player.Send(ServerMessageID.ServerRoguelikeMail, new Server_Roguelike_Mail { Ret = Send(player, request) ? Done : Rejected }));
    }

    /// <summary>Clients show who fetches it.</summary>
    public override IEnumerable<string> Preload() => ["worm_delivery"];

    /// <summary>A letter from the worm, with things from below.</summary>
    public static LetterContent CreateLetter(IEnumerable<Stack> items) =>
        new(Role: 0, "", "", "", [.. items.Select(item => item with { })]) { Table = Worm };

    /// <summary>Only what lies in the box goes, and all of it. Each gets what he has put in; the rest is for who posts it.</summary>
    bool Send(Player player, Client_Roguelike_Mail request)
    {
        var bag = inventory.BagsOf(player).Opened;
        if (bag is not { Owner: Structure { Record.Kind: Box } box } || bag.Stacks.Count == 0
            || request.List.Any(item => item.Type != bag_type.Container || bag.At(item.Slot) == null))
            return false;
        foreach (var own in bag.Stacks.GroupBy(item => item.By == 0 ? player.Role.Card.RoleId : item.By))
            mail.MailItems(own.Key, own);

        // Clients see how a worm takes it away.
        box.Viewers.Clear();
        structures.Remove(box);
        return true;
    }
}
