using System.Text.Json;
using Tovrin;

namespace Servers;

/// <summary>Players send each other letters with attachments. Rooms also mail to players what they have left behind.</summary>
sealed class MailDelivery : RoomSystem
{
    const int MaxTitleLength = 40;
    const int MaxTextLength = 600;
    const int MaxAttachments = 6;
    const int MaxIdLength = 64;
    const int DeliveryInterval = 500;

    /// <summary>How many sent letters are remembered, to recognize one that a client sends again.</summary>
    const int MaxRememberedIds = 500;

    // Text ids in the client's tables.
    const int Sent = 85001;
    const int Nobody = 85002;
    const int Rejected = 85003;
    const int Full = 85004;
    const int TooLong = 85007;
    const int Waiting = 85008;
    const int Missing = 85009;

    readonly Room room;
    readonly Inventory inventory;

    /// <summary>
    /// The earliest time for the next delivery, in milliseconds of <see cref="Environment.TickCount64"/>. Each delivery waits for the disk,
    /// and the room waits with it.
    /// </summary>
    long nextDelivery;

    /// <summary>Letters from the room itself that aren't delivered yet.</summary>
    readonly List<Outgoing> roomLetters;

    public MailDelivery(Room room, Inventory inventory)
    {
        (this.room, this.inventory) = (room, inventory);
        roomLetters = room.Record.Part<List<Outgoing>>("post");
        room.On(ClientMessageID.ClientChatNtf, Client_Chat_Ntf.Parser, (player, line) =>
        {
            if (Accept(player, line.Content) is { } refusal)
                Notify(player, refusal);
        });
    }

    public override void Tick(double seconds)
    {
        if (Environment.TickCount64 < nextDelivery)
            return;
        nextDelivery = Environment.TickCount64 + DeliveryInterval;
        MailOldItems();
        Deliver();
        room.ForEach(room.Players, Deliver);
    }

    /// <summary>Guests may never come back, or may not be let in to fetch what didn't fit into their bag.</summary>
    public override void Leave(Player player)
    {
        if (player.IsGuest)
            MailItems(player.Role.Card.RoleId, inventory.CollectReserved(player));
        Deliver();
        Deliver(player);
    }

    /// <summary>Delivery may have failed when the last guest left.</summary>
    public override void ShutDown() => Deliver();

    /// <summary>Delivers the room's own letters now: empty rooms have no ticks.</summary>
    /// <returns>False if that failed for now.</returns>
    internal bool Deliver()
    {
        Deliver(roomLetters, room.Save);
        return roomLetters.Count == 0;
    }

    /// <returns>The text id for the player; null if the letter is accepted, which the player is told after delivery.</returns>
    int? Accept(Player player, string written)
    {
        if (Parse(written) is not { } draft)
            return Rejected;
        if (!NameRules.FitsLength(draft.Title, MaxTitleLength) || !NameRules.FitsLength(draft.Text, MaxTextLength))
            return TooLong;
        ulong role = player.Role.Card.RoleId;
        ulong to = draft.Role == 0 ? room.Realm.Friends.FindFor(player.Role, draft.To)?.Card.RoleId ?? 0 : draft.Role;
        if (to == role || room.Realm.RealmOf(to) is not { } realm || realm.Chat.IsBlocked(to, role))
            return Nobody;
        var (title, text) = (Clean(draft.Title), Clean(draft.Text));
        if (string.IsNullOrWhiteSpace(title))
            return Rejected;

        // A letter is sent once, even if the player clicks twice or the connection was lost in between.
        var posted = player.Role.Part<List<string>>("posted");
        bool isAgain = posted.Contains(draft.Called);
        if (player.Role.Part<List<Outgoing>>("post").Find(waiting => waiting.Writing.Table == "" && waiting.To == to) is { } last)
            return isAgain && (last.Writing.Title, last.Writing.Content) == (title, text) ? null : Waiting;
        if (isAgain)
            return Sent;
        var carried = inventory.BagsOf(player).Carried;
        var found = (draft.Things ?? []).Distinct()
            .Select(number => carried.SelectMany(bag => bag.Stacks).FirstOrDefault(stack => stack.Id == number)).ToArray();
        var items = found.OfType<Stack>().ToList();
        if (items.Count < found.Length)
            return Missing;
        bool isFriend = realm.Friends.AreFriends(to, role);
        if (!realm.Mail.CanReceive(to, player.Role.Account, isFriend))
            return Full;
        var content = new LetterContent(
            Guid.NewGuid(), role, player.Role.Card.Name, title, text, items.ConvertAll(item => item with { }))
        {
            Account = player.Role.Account, IsFriends = isFriend,
        };
        if (draft.Called != "")
            posted.Add(draft.Called);
        posted.RemoveRange(0, Math.Max(0, posted.Count - MaxRememberedIds));
        foreach (var bag in carried)
            items.ForEach(bag.Remove);
        inventory.SendChanges(carried);
        Send(player, to, content);
        return null;
    }

    /// <summary>Delivers a player's letter a moment later.</summary>
    internal void Send(Player player, ulong to, LetterContent content)
    {
        player.Role.Part<List<Outgoing>>("post").Add(new Outgoing(to, content));
        player.Save();
    }

    /// <summary>Delivers a letter from the room itself a moment later.</summary>
    internal void Send(ulong to, LetterContent content)
    {
        roomLetters.Add(new Outgoing(to, content));
        room.Save();
    }

    /// <summary>
    /// Mails old items on the ground to their owners, so that they don't pile up for years. Items that never had an owner are deleted.
    /// </summary>
    void MailOldItems()
    {
        foreach (var own in inventory.CollectOld().GroupBy(static lying => lying.By))
        {
            if (own.Key != 0)
                MailItems(own.Key, own.Select(static lying => lying.What));
            room.Save();
        }
    }

    /// <summary>Mails to a character what it has left in the room.</summary>
    internal void MailItems(ulong role, IEnumerable<Stack> items)
    {
        foreach (var parcel in items.Chunk(MailBox.MaxItems))
            Send(role, MailBox.CreateLetter(parcel));
    }

    void Deliver(Player player)
    {
        var outgoing = player.Role.Part<List<Outgoing>>("post");
        var written = outgoing.FindAll(static letter => letter.Writing.Table == "");
        Deliver(outgoing, player.Save);

        // Confirm a letter only now, when it can't get lost any more.
        foreach (var _ in written.Except(outgoing))
            Notify(player, Sent);
    }

    /// <summary>
    /// Attachments are first saved in the record of the player or room that sends them, and stay there until the reader's mailbox is saved.
    /// A crash neither loses nor duplicates them.
    /// </summary>
    void Deliver(List<Outgoing> outgoing, Action save)
    {
        if (outgoing.Count == 0)
            return;

        // Includes changes that the player's previous room couldn't save.
        save();
        if (!room.SaveNow())
            return;

        // If the reader was deleted, the letter returns to the sender. If the reader's mailbox can't be saved, the letter stays here and is
        // delivered later.
        room.ForEach(outgoing.ToArray(), letter =>
        {
            ulong reader = room.Realm.RealmOf(letter.To) != null ? letter.To : letter.Writing.Role;
            room.Realm.RealmOf(reader)?.Mail.Send(reader, letter.Writing);

            // One by one: if the next mailbox can't be saved, this letter must not be delivered again.
            outgoing.Remove(letter);
            save();
        });
    }

    static void Notify(Player player, int what) => player.Send(ServerMessageID.ServerToastNtf, new Server_Toast_Ntf { ToastId = what });

    static string Clean(string text) => WordFilter.Mask(string.Concat(text.Where(letter => letter == '\n' || !char.IsControl(letter))));

    /// <returns>Null if it isn't a letter in the clients' format.</returns>
    static Draft? Parse(string written)
    {
        try
        {
            return JsonSerializer.Deserialize<Draft>(written, Json.Readable) is
            {
                To: not null, Title.Length: > 0, Text: not null, Things: null or { Length: <= MaxAttachments }, Called.Length: <= MaxIdLength,
            } draft ? draft : null;
        }
        catch (JsonException)
        {
            return null;
        }
    }

    /// <param name="To">The reader's name, see <see cref="FriendLists.FindFor"/>.</param>
    /// <param name="Things">The ids by which the client knows the attachments.</param>
    /// <param name="Role">The reader, if this is a reply: somebody else may have the name by now. 0 to look for the name.</param>
    /// <param name="Called">The client's own id for the letter. It sends the letter again with the same id if it got no response.</param>
    sealed record Draft(string To, string Title, string Text, int[]? Things, ulong Role = 0, string Called = "");

    sealed record Outgoing(ulong To, LetterContent Writing);
}
