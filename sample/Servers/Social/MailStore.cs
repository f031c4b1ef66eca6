using System.Text.Json;
using System.Text.Json.Serialization;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>Stores letters and their attachments. The lobby lists them; a game server puts the attachments into the player's bag.</summary>
public sealed class MailStore
{
    static readonly Dictionary<string, LetterText> texts = Json.Table<Dictionary<string, LetterText>>("letters");

    /// <summary>Clients show this text if there is none in their own language.</summary>
    const string FallbackLanguage = "en";

    /// <summary>The first letter that each character gets.</summary>
    const string WelcomeLetter = "welcome";

    /// <summary>The text for attachments that return to their sender. It names the player who has deleted the letter.</summary>
    const string ReturnedLetter = "returned";

    const int MaxUnreadFromOneAccount = 20;

    /// <summary>Scripts may store ids as floating-point numbers, which are exact up to here.</summary>
    const long MaxId = 1L << 53;

    readonly Realm realm;
    readonly TimeProvider clock;
    readonly Records<MailRecord> records;
    readonly Dictionary<ulong, MailRecord> boxes = [];

    public MailStore(Realm realm, string kind, TimeProvider clock)
    {
        (this.realm, this.clock) = (realm, clock);
        records = new Records<MailRecord>(realm.Database, kind);
        realm.Lobby.PresenceChanged += (role, isOnline) =>
        {
            if (isOnline)
                SendWelcomeLetter(role.Card.RoleId);
        };
        realm.Lobby.On(ClientMessageID.ClientSendMailReq, Client_Send_Mail_Req.Parser, ServerMessageID.ServerReceMailRsp, HandleRequest);
    }

    /// <param name="text">A letter in letters.json.</param>
    public void Send(ulong role, string text) => Send(role, new Letter { Text = text });

    /// <summary>Sends a letter from a player, or items that the character has left in a room.</summary>
    internal void Send(ulong role, LetterContent content) => Send(role, new Letter { Writing = content });

    /// <summary>Whether an account can send the character one more letter.</summary>
    /// <param name="writer">The sender's account.</param>
    internal bool CanReceive(ulong role, string writer) =>
        RecordOf(role).Letters.Count(letter => letter.Writing?.Account == writer && !letter.IsRead) < MaxUnreadFromOneAccount;

    /// <summary>Returns the attachments taken out of letters since the last call. The caller adds them to the character's record.</summary>
    internal Stack[] TakeOut(ulong role)
    {
        var record = RecordOf(role);
        var taken = record.Visible.Where(static letter => letter.Things == LetterState.Taken).ToArray();
        if (taken.Length == 0)
            return [];
        Array.ForEach(taken, static letter => letter.Things = LetterState.HandedOver);
        records.Save($"{role}", record);
        return [.. taken.SelectMany(AttachmentsOf).Select(static item => item with { })];
    }

    Server_Rece_Mail_Rsp? HandleRequest(RoleRecord role, Client_Send_Mail_Req request)
    {
        var record = RecordOf(role.Card.RoleId);
        var response = new Server_Rece_Mail_Rsp { Code = request.Code };
        if (request.Code == MailCode.CodeMailList)
        {
            // Only the latest letters that fit into a message. Older letters follow when some of these are deleted.
            response.Mail.Add(Peer.TakeWhatFits(record.Visible.Reverse().Select(Describe)).Reverse());
            response.Attachment.Add(record.Visible.TakeLast(response.Mail.Count).Where(letter => AttachmentsOf(letter).Count > 0).Select(DescribeAttachments));
            return response;
        }
        var requestedIds = request.Mailid.ToHashSet();
        foreach (var letter in record.Visible.Where(letter => requestedIds.Contains(letter.Id)).ToArray())
        {
            if (Change(role, record, letter, request.Code))
                response.MailIds.Add(letter.Id);
        }
        if (response.MailIds.Count == 0)
            return null;
        records.Save($"{role.Card.RoleId}", record);
        return response;
    }

    /// <returns>False if that isn't possible, or was already done.</returns>
    bool Change(RoleRecord reader, MailRecord record, Letter letter, MailCode code)
    {
        bool hasAttachments = letter.Things == LetterState.Inside && AttachmentsOf(letter).Count > 0;
        switch (code)
        {
            case MailCode.CodeMailDetail:
                return letter.IsRead = true;
            case MailCode.CodeMailAttachments when hasAttachments:
                (letter.IsRead, letter.Things) = (true, LetterState.Taken);
                return true;
            case MailCode.CodeMailRemove when hasAttachments && letter.Writing is { Role: not 0 } content:
                SendBack(reader, content);
                return record.Letters.Remove(letter);
            case MailCode.CodeMailRemove when !hasAttachments && letter.Things != LetterState.Taken:
                return record.Letters.Remove(letter);
            default:
                return false;
        }
    }

    /// <summary>Returns the attachments to the sender. If that character was deleted, the reader gets them in a new letter.</summary>
    void SendBack(RoleRecord reader, LetterContent content)
    {
        if (realm.RealmOf(content.Role) is { } home)
            home.Mail.Send(content.Role, new LetterContent(reader.Card.RoleId, reader.Card.Name, content.Title, "", content.Things) { Table = ReturnedLetter });
        else
            Send(reader.Card.RoleId, MailBox.CreateLetter(content.Things));
    }

    static Mail Describe(Letter letter)
    {
        var own = letter.Writing;
        var text = letter.Table == "" ? new LetterText("", [new LetterLanguage(FallbackLanguage, own!.Title, own.Content)], []) : texts[letter.Table];
        return new Mail
        {
            MailId = letter.Id,
            SenderId = own?.Role ?? 0,
            SenderInfo = ByteString.CopyFromUtf8(own is { Role: not 0 } ? own.From : text.Sender),
            SendTime = letter.Time,
            ReceiveTime = letter.Time,
            Subject = "2",
            Contents = JsonSerializer.Serialize(new
            {
                list = text.Texts.Select(translation => new
                {
                    translation.Language, Title = Fill(translation.Title), Content = Fill(translation.Content),
                }),
            }),
            IsRead = letter.IsRead,
            IsAttachmentsGet = letter.Things != LetterState.Inside,
        };

        string Fill(string template) =>
            letter.Table == ReturnedLetter ? template.Replace("#STR0#", own!.From).Replace("#STR1#", own.Title) : template;
    }

    static Attachment DescribeAttachments(Letter letter) => new()
    {
        MailId = letter.Id,
        Items = { AttachmentsOf(letter).Select(item => new MailItem { Itemid = item.ItemKind.Id, Num = (uint)item.Count }) },
    };

    static List<Stack> AttachmentsOf(Letter letter) => letter.Writing?.Things ?? texts[letter.Text].Things;

    /// <summary>Sends the welcome letter when a character is online for the first time.</summary>
    void SendWelcomeLetter(ulong role)
    {
        if (RecordOf(role).Last == 0)
            Send(role, WelcomeLetter);
    }

    void Send(ulong role, Letter letter)
    {
        var record = RecordOf(role);

        // Players can write to a character that was never online.
        if (record.Last == 0 && letter.Text != WelcomeLetter)
            Add(record, new Letter { Text = WelcomeLetter });
        Add(record, letter);
        records.Save($"{role}", record);
        realm.Lobby.Send(role, ServerMessageID.ServerReceMailRsp, new Server_Rece_Mail_Rsp { Code = MailCode.CodeMailNew });
    }

    void Add(MailRecord record, Letter letter)
    {
        letter.Time = clock.GetUtcNow().ToUnixTimeSeconds();

        // A random id instead of the next number: clients remember ids, even if a damaged mailbox starts over.
        letter.Id = record.Last = (ulong)Random.Shared.NextInt64(1, MaxId);
        record.Letters.Add(letter);
    }

    MailRecord RecordOf(ulong role)
    {
        if (boxes.TryGetValue(role, out var record))
            return record;
        boxes[role] = record = records.Load($"{role}") ?? new MailRecord();
        foreach (var letter in record.Letters.Where(letter => !letter.IsKnown))
            Console.Error.WriteLine($"A letter to character {role} has the unknown text \"{letter.Table}\", and is ignored");
        return record;
    }

    /// <summary>Where the attachments of a letter are.</summary>
    enum LetterState
    {
        Inside,

        /// <summary>On their way to the character's bag.</summary>
        Taken,

        HandedOver,
    }

    sealed class MailRecord
    {
        /// <summary>The id of the latest letter; 0 if there never was one.</summary>
        public ulong Last { get; set; }

        public List<Letter> Letters { get; init; } = [];

        [JsonIgnore]
        public IEnumerable<Letter> Visible => Letters.Where(letter => letter.IsKnown);
    }

    sealed class Letter
    {
        public ulong Id { get; set; }

        /// <summary>The letter's name in letters.json, if no player has written it.</summary>
        public string Text { get; init; } = "";

        public LetterContent? Writing { get; init; }

        /// <summary>Seconds since 1970.</summary>
        public long Time { get; set; }

        public bool IsRead { get; set; }

        public LetterState Things { get; set; }

        /// <summary>The letter in letters.json that has the text; empty for a player's own words.</summary>
        [JsonIgnore]
        public string Table => Writing?.Table ?? Text;

        [JsonIgnore]
        public bool IsKnown => texts.ContainsKey(Table) || (Writing != null && Table == "");
    }

    sealed record LetterText(string Sender, LetterLanguage[] Texts, List<Stack> Things);

    sealed record LetterLanguage(string Language, string Title, string Content);
}

/// <summary>A letter that a player has written, with its attachments.</summary>
/// <param name="Role">The sender; 0 if it isn't from a player.</param>
/// <param name="From">The sender's name.</param>
sealed record LetterContent(ulong Role, string From, string Title, string Content, List<Stack> Things)
{
    /// <summary>The letter in letters.json that has the text; empty if it is in this one.</summary>
    public string Table { get; init; } = "";

    /// <summary>The sender's account. The character may be deleted by now.</summary>
    public string Account { get; init; } = "";
}
