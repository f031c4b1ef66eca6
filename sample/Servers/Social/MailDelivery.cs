using System.Text.Json;
using Tovrin;

namespace Servers;

/// <summary>Players send each other letters with attachments. Rooms also mail to players what they have left behind.</summary>
sealed class MailDelivery(Room room, Inventory inventory) : RoomSystem
{
    const int MaxTitleLength = 40;
    const int MaxTextLength = 600;
    const int MaxAttachments = 6;

    /// <summary>How many sent letters are remembered, to recognize one that a client sends again.</summary>
    const int MaxRememberedIds = 500;

    // Text ids in the client's tables.
    const int Sent = 85001;
    const int Nobody = 85002;
    const int Invalid = 85003;
    const int TooLong = 85007;
    const int Missing = 85009;
    const int OwnName = 85042;

    public override void Start()
    {
        room.On(ClientMessageID.ClientChatNtf, Client_Chat_Ntf.Parser, (player, line) =>
        {
            if (Accept(player, line.Content) is { } error)
                player.ShowMessage(error);
        });
    }

    /// <summary>Mails guests what didn't fit into their bag, because they may never come back or be let in again.</summary>
    public override void Leave(Player player)
    {
        if (player.IsGuest)
            MailItems(player.RoleId, inventory.CollectReserved(player));
    }

    /// <returns>The text id for the player; null if the letter is accepted. The confirmation follows when it is saved.</returns>
    int? Accept(Player player, string json)
    {
        if (Parse(json) is not { } draft)
            return Invalid;
        if (!NameRules.FitsLength(draft.Title, MaxTitleLength) || !NameRules.FitsLength(draft.Text, MaxTextLength))
            return TooLong;
        ulong role = player.RoleId;
        ulong to = draft.Role == 0 ? room.Realm.Friends.FindFor(player.Role, draft.To)?.Card.RoleId ?? 0 : draft.Role;
        if (to == role)
            return OwnName;
        if (room.Realm.RealmOf(to) is not { } realm || realm.Friends.HasBlocked(to, role))
            return Nobody;
        var (title, text) = (Clean(draft.Title), Clean(draft.Text));
        if (string.IsNullOrWhiteSpace(title))
            return Invalid;

        // If the client got no response, it sends the letter again with the same id.
        var sentIds = player.Role.Part<List<string>>("posted");
        if (sentIds.Contains(draft.Called))
        {
            Confirm(player);
            return null;
        }
        var carried = inventory.BagsOf(player).Carried;
        int[] ids = draft.Things ?? [];
        if (ids.Distinct().Count() < ids.Length)
            return Invalid;
        var found = ids.Select(id => carried.SelectMany(bag => bag.Stacks).FirstOrDefault(stack => stack.Id == id)).OfType<Stack>().ToArray();
        int[] counts = draft.Counts ?? [.. found.Select(static stack => stack.Count)];
        if (found.Length < ids.Length || found.Zip(counts).Any(static item => item.Second < 1 || item.Second > item.First.Count))
            return Missing;
        if (draft.Called != "")
            sentIds.Add(draft.Called);
        sentIds.RemoveRange(0, Math.Max(0, sentIds.Count - MaxRememberedIds));
        var items = new List<Stack>();
        foreach (var (stack, count) in found.Zip(counts))
        {
            items.Add(stack with { Count = count });
            stack.Count -= count;
            if (stack.Count == 0)
                Array.ForEach(carried, bag => bag.Remove(stack));
        }
        inventory.SendChanges(carried);
        player.Save();
        realm.Mail.Send(to, new LetterContent(role, player.Role.Card.Name, title, text, items));
        Confirm(player);
        return null;
    }

    /// <summary>Mails to a character what it has left in the room.</summary>
    internal void MailItems(ulong role, IEnumerable<Stack> items)
    {
        foreach (var attachments in items.Chunk(MaxAttachments))
            room.Realm.RealmOf(role)?.Mail.Send(role, MailBox.CreateLetter(attachments));
        room.Save();
    }

    /// <summary>Confirms to the player that the letter was sent, but only when it is saved and can't get lost any more.</summary>
    void Confirm(Player player) => room.Realm.Database.WhenSaved(() => player.ShowMessage(Sent));

    static string Clean(string text) => WordFilter.Mask(string.Concat(text.Where(letter => letter == '\n' || !char.IsControl(letter))));

    /// <returns>Null if it isn't a letter in the clients' format.</returns>
    static Draft? Parse(string json)
    {
        try
        {
            return JsonSerializer.Deserialize<Draft>(json, Json.Readable) is
            {
                To: not null, Title.Length: > 0, Text: not null, Things: null or { Length: <= MaxAttachments },
            } draft && (draft.Counts == null || draft.Counts.Length == draft.Things?.Length) ? draft : null;
        }
        catch (JsonException)
        {
            return null;
        }
    }

    /// <param name="To">The reader's name, see <see cref="FriendLists.FindFor"/>.</param>
    /// <param name="Things">The ids by which the client knows the attachments.</param>
    /// <param name="Counts">How many pieces of each attachment; null for all.</param>
    /// <param name="Role">The reader, if this is a reply: somebody else may have the name by now. 0 to look for the name.</param>
    /// <param name="Called">The client's own id for the letter. It sends the letter again with the same id if it got no response.</param>
    sealed record Draft(string To, string Title, string Text, int[]? Things, int[]? Counts = null, ulong Role = 0, string Called = "");
}
