using System.Text.Json;
using Tovrin;

namespace Servers;

/// <summary>Players write letters to each other, and put things into them. Rooms send after them what they have left behind.</summary>
sealed class Post : Subject
{
    const int LongestTitle = 40;
    const int LongestContent = 600;
    const int MostThings = 6;
    const int LongestCalled = 64;
    const int Pause = 500;

    /// <summary>So many letters back somebody's client may send one again.</summary>
    const int MostPosted = 500;

    // Texts of the client's table.
    const int Sent = 85001;
    const int Nobody = 85002;
    const int Refused = 85003;
    const int Full = 85004;
    const int TooLong = 85007;
    const int Waiting = 85008;
    const int Missing = 85009;

    readonly Room room;
    readonly Belongings belongings;

    /// <summary>In milliseconds of the machine: not before then the next letters go out. They wait for the disk, and the room with them.</summary>
    long next;

    /// <summary>Of the room's own letters, those that haven't gone out yet.</summary>
    readonly List<Outgoing> own;

    public Post(Room room, Belongings belongings)
    {
        (this.room, this.belongings) = (room, belongings);
        own = room.Record.Part<List<Outgoing>>("post");
        room.On(ClientMessageID.ClientChatNtf, Client_Chat_Ntf.Parser, (player, line) =>
        {
            if (Take(player, line.Content) is { } refusal)
                Tell(player, refusal);
        });
    }

    public override void Live(double seconds)
    {
        if (Environment.TickCount64 < next)
            return;
        next = Environment.TickCount64 + Pause;
        TidyUp();
        SendOut();
        room.Each(room.Players, SendOut);
    }

    /// <summary>He may never come back, or not be let in again to fetch what he had no room for.</summary>
    public override void Leave(Player player)
    {
        if (player.IsGuest)
            SendAfter(player.Role.Card.RoleId, belongings.TakeUpFor(player));
        SendOut();
        SendOut(player);
    }

    /// <summary>When the last guest went, the disk may have refused what he had left.</summary>
    public override void End() => SendOut();

    /// <summary>Sends the room's own letters at once: time doesn't pass where nobody is.</summary>
    /// <returns>False when that can't be done now.</returns>
    internal bool SendOut()
    {
        SendOut(own, room.Save);
        return own.Count == 0;
    }

    /// <returns>Why it doesn't go out; none when it will.</returns>
    int? Take(Player player, string written)
    {
        if (Read(written) is not { } letter)
            return Refused;
        if (!Lettering.Fit(letter.Title, LongestTitle) || !Lettering.Fit(letter.Text, LongestContent))
            return TooLong;
        ulong role = player.Role.Card.RoleId;
        ulong to = letter.Role == 0 ? room.Realm.Friends.FindFor(player.Role, letter.To)?.Card.RoleId ?? 0 : letter.Role;
        if (to == role || room.Realm.RealmOf(to) is not { } realm || realm.Chat.IsBlocked(to, role))
            return Nobody;
        var (title, text) = (Clean(letter.Title), Clean(letter.Text));
        if (string.IsNullOrWhiteSpace(title))
            return Refused;

        // Who clicks twice has written once, also when his line was lost in between.
        var posted = player.Role.Part<List<string>>("posted");
        bool isAgain = posted.Contains(letter.Called);
        if (player.Role.Part<List<Outgoing>>("post").Find(waiting => waiting.Writing.Table == "" && waiting.To == to) is { } last)
            return isAgain && (last.Writing.Title, last.Writing.Content) == (title, text) ? null : Waiting;
        if (isAgain)
            return Sent;
        var carried = belongings.Of(player).Carried;
        var found = (letter.Things ?? []).Distinct()
            .Select(number => carried.SelectMany(bag => bag.Stacks).FirstOrDefault(stack => stack.Number == number)).ToArray();
        var things = found.OfType<Stack>().ToList();
        if (things.Count < found.Length)
            return Missing;
        bool isFriend = realm.Friends.AreFriends(to, role);
        if (!realm.Letters.HasRoom(to, player.Role.Account, isFriend))
            return Full;
        var writing = new Writing(
            Guid.NewGuid(), role, player.Role.Card.Name, title, text, things.ConvertAll(thing => thing with { }))
        {
            Account = player.Role.Account, IsFriends = isFriend,
        };
        if (letter.Called != "")
            posted.Add(letter.Called);
        posted.RemoveRange(0, Math.Max(0, posted.Count - MostPosted));
        foreach (var bag in carried)
            things.ForEach(bag.Remove);
        belongings.Changed(carried);
        Send(player, to, writing);
        return null;
    }

    /// <summary>It goes out a moment later.</summary>
    internal void Send(Player player, ulong to, Writing writing)
    {
        player.Role.Part<List<Outgoing>>("post").Add(new Outgoing(to, writing));
        player.Save();
    }

    /// <summary>The same for what somebody has left in the room.</summary>
    internal void Send(ulong to, Writing writing)
    {
        own.Add(new Outgoing(to, writing));
        room.Save();
    }

    /// <summary>Where others leave something, it would heap up for years. Each gets his own back; what nobody has had is gone.</summary>
    void TidyUp()
    {
        foreach (var own in belongings.TakeUpOld().GroupBy(static lying => lying.By))
        {
            if (own.Key != 0)
                SendAfter(own.Key, own.Select(static lying => lying.What));
            room.Save();
        }
    }

    /// <summary>What somebody has left in the room comes after him.</summary>
    internal void SendAfter(ulong role, IEnumerable<Stack> things)
    {
        foreach (var parcel in things.Chunk(MailBox.Places))
            Send(role, MailBox.Wrap(parcel));
    }

    void SendOut(Player player)
    {
        var outgoing = player.Role.Part<List<Outgoing>>("post");
        var written = outgoing.FindAll(static letter => letter.Writing.Table == "");
        SendOut(outgoing, player.Save);

        // Not before: what the player knows to be sent is kept.
        foreach (var _ in written.Except(outgoing))
            Tell(player, Sent);
    }

    /// <summary>
    /// What is in a letter is first kept in the record of the player or the room, together with the place that it was taken from, and
    /// stays there until the letter is kept: a power cut neither loses nor doubles it.
    /// </summary>
    void SendOut(List<Outgoing> outgoing, Action save)
    {
        if (outgoing.Count == 0)
            return;

        // With what the player's last room couldn't write down.
        save();
        if (!room.Keep())
            return;

        // Whose reader was deleted meanwhile comes back. Whose reader's box can't be written down stays, and goes out later.
        room.Each(outgoing.ToArray(), letter =>
        {
            ulong reader = room.Realm.RealmOf(letter.To) != null ? letter.To : letter.Writing.Role;
            room.Realm.RealmOf(reader)?.Letters.Send(reader, letter.Writing);

            // One by one: it would go out again with the next one, whose reader's box may not be written down yet.
            outgoing.Remove(letter);
            save();
        });
    }

    static void Tell(Player player, int what) => player.Send(ServerMessageID.ServerToastNtf, new Server_Toast_Ntf { ToastId = what });

    static string Clean(string text) => WordFilter.Mask(string.Concat(text.Where(letter => letter == '\n' || !char.IsControl(letter))));

    /// <returns>None when it isn't how clients write letters.</returns>
    static Draft? Read(string written)
    {
        try
        {
            return JsonSerializer.Deserialize<Draft>(written, Json.Readable) is
            {
                To: not null, Title.Length: > 0, Text: not null, Things: null or { Length: <= MostThings }, Called.Length: <= LongestCalled,
            } draft ? draft : null;
        }
        catch (JsonException)
        {
            return null;
        }
    }

    /// <param name="To">A name, see <see cref="Friendships.FindFor"/>.</param>
    /// <param name="Things">By the numbers that the client knows them by.</param>
    /// <param name="Role">Who gets the answer to his letter: when he is gone, somebody else may have his name. 0: whoever is meant by it.</param>
    /// <param name="Called">As its writer's client calls it, which sends it again when he hasn't heard that it went out.</param>
    sealed record Draft(string To, string Title, string Text, int[]? Things, ulong Role = 0, string Called = "");

    sealed record Outgoing(ulong To, Writing Writing);
}
