using System.Text.Json;
using System.Text.Json.Serialization;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>The mailboxes of all characters. Attachments that players take out are put into their bags by <see cref="MailAttachments"/>.</summary>
public sealed class MailStore
{
    static readonly Dictionary<string, LetterKind> kinds = Json.Table<Dictionary<string, LetterKind>>("letters");

    /// <summary>The clients' code for a letter that has its text in several languages.</summary>
    const string TranslatedText = "2";

    /// <summary>Clients show this text if there is none in their own language.</summary>
    const string FallbackLanguage = "en";

    /// <summary>Each mailbox starts with this letter.</summary>
    const string WelcomeLetter = "welcome";

    /// <summary>The text for attachments that return to their sender. It names the player who has deleted the letter.</summary>
    const string ReturnedLetter = "returned";

    /// <summary>How many letters a client gets. Older ones follow when some of these are deleted.</summary>
    const int MaxListed = 200;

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
        realm.Lobby.On(ClientMessageID.ClientSendMailReq, Client_Send_Mail_Req.Parser, ServerMessageID.ServerReceMailRsp, HandleRequest);
    }

    /// <param name="text">A letter in letters.json.</param>
    public void Send(ulong role, string text) => Send(role, new Letter { Text = text });

    /// <summary>Sends a letter from a player, or items that the character has left in a room.</summary>
    internal void Send(ulong role, LetterContent content) => Send(role, new Letter { Writing = content });

    Server_Rece_Mail_Rsp? HandleRequest(RoleRecord role, Client_Send_Mail_Req request)
    {
        var record = RecordOf(role.Card.RoleId);
        var response = new Server_Rece_Mail_Rsp { Code = request.Code };
        if (request.Code == MailCode.CodeMailList)
        {
            var listed = record.Letters.TakeLast(MaxListed).ToArray();
            response.Mail.Add(listed.Select(Describe));
            response.Attachment.Add(listed.Where(letter => AttachmentsOf(letter).Count > 0).Select(DescribeAttachments));
            return response;
        }
        var requestedIds = request.Mailid.ToHashSet();
        foreach (var letter in record.Letters.Where(letter => requestedIds.Contains(letter.Id)).ToArray())
        {
            if (Change(role, record, letter, request.Code))
                response.MailIds.Add(letter.Id);
        }
        if (response.MailIds.Count == 0)
            return null;
        records.Save($"{role.Card.RoleId}", record);
        return response;
    }

    /// <returns>Whether the request was carried out.</returns>
    bool Change(RoleRecord reader, MailRecord record, Letter letter, MailCode code)
    {
        bool hasAttachments = letter.Things != LetterState.HandedOver && AttachmentsOf(letter).Count > 0;
        switch (code)
        {
            case MailCode.CodeMailDetail:
                return letter.IsRead = true;
            case MailCode.CodeMailAttachments when hasAttachments:
                (letter.IsRead, letter.Things) = (true, LetterState.HandedOver);
                // Copies, because the bag will change the items, and the letter still lists them.
                MailAttachments.WaitingFor(reader).AddRange(AttachmentsOf(letter).Select(static item => item with { }));
                realm.Players.Save(reader);
                return true;
            case MailCode.CodeMailRemove when hasAttachments && letter.Writing is { Role: not 0 } content:
                SendBack(reader, content);
                return record.Letters.Remove(letter);
            case MailCode.CodeMailRemove when !hasAttachments:
                return record.Letters.Remove(letter);
            default:
                return false;
        }
    }

    /// <summary>Returns the attachments to the sender. If that character was deleted, the reader gets them in a new letter.</summary>
    void SendBack(RoleRecord reader, LetterContent content)
    {
        if (realm.RealmOf(content.Role) is { } home)
        {
            home.Mail.Send(content.Role, new LetterContent(reader.Card.RoleId, reader.Card.Name, content.Title, Content: "", content.Things)
            {
                Table = ReturnedLetter,
            });
        }
        else
            Send(reader.Card.RoleId, MailBox.CreateLetter(content.Things));
    }

    static Mail Describe(Letter letter)
    {
        var own = letter.Writing;
        IEnumerable<LetterText> texts = letter.Table == ""
            ? [new LetterText(FallbackLanguage, own!.Title, own.Content)]
            : Translations.Of($"mail.{letter.Table}.title").Zip(Translations.Of($"mail.{letter.Table}.text"),
                (title, text) => new LetterText(title.Language, Fill(title.Text), Fill(text.Text)));
        return new Mail
        {
            MailId = letter.Id,
            SenderId = own?.Role ?? 0,
            SenderInfo = ByteString.CopyFromUtf8(own is { Role: not 0 } ? own.From : kinds.GetValueOrDefault(letter.Table)?.Sender ?? ""),
            SendTime = letter.Time,
            ReceiveTime = letter.Time,
            Subject = TranslatedText,
            Contents = JsonSerializer.Serialize(new { list = texts }),
            IsRead = letter.IsRead,
            IsAttachmentsGet = letter.Things == LetterState.HandedOver,
        };

        string Fill(string template) =>
            letter.Table == ReturnedLetter ? template.Replace("#STR0#", own!.From).Replace("#STR1#", own.Title) : template;
    }

    static Attachment DescribeAttachments(Letter letter) => new()
    {
        MailId = letter.Id,
        Items = { AttachmentsOf(letter).Select(item => new MailItem { Itemid = item.ItemKind.Id, Num = (uint)item.Count }) },
    };

    static List<Stack> AttachmentsOf(Letter letter) => letter.Writing?.Things ?? kinds[letter.Text].Things;

    void Send(ulong role, Letter letter)
    {
        RecordOf(role).Letters.Add(letter);
        letter.Time = clock.GetUtcNow().ToUnixTimeSeconds();
        records.Save($"{role}", RecordOf(role));
        realm.Lobby.Send(role, ServerMessageID.ServerReceMailRsp, new Server_Rece_Mail_Rsp { Code = MailCode.CodeMailNew });
    }

    MailRecord RecordOf(ulong role)
    {
        if (boxes.TryGetValue(role, out var record))
            return record;
        record = records.Load($"{role}");
        if (record == null)
        {
            record = new MailRecord { Letters = { new Letter { Text = WelcomeLetter, Time = clock.GetUtcNow().ToUnixTimeSeconds() } } };
            records.Save($"{role}", record);
        }
        return boxes[role] = record;
    }

    /// <summary>Where the attachments of a letter are.</summary>
    enum LetterState
    {
        Inside,

        /// <summary>Also inside: in old worlds, the player had asked for them, but hadn't got them yet.</summary>
        Taken,

        HandedOver,
    }

    sealed class MailRecord
    {
        public List<Letter> Letters { get; init; } = [];
    }

    sealed class Letter
    {
        /// <summary>Random, because clients remember ids: if a damaged mailbox starts over, it mustn't use them again.</summary>
        public ulong Id { get; init; } = (ulong)Random.Shared.NextInt64(1, MaxId);

        /// <summary>The letter's name in letters.json. Empty if <see cref="Writing"/> is set.</summary>
        public string Text { get; init; } = "";

        public LetterContent? Writing { get; init; }

        /// <summary>Seconds since 1970.</summary>
        public long Time { get; set; }

        public bool IsRead { get; set; }

        /// <summary>The state of the attachments, not the attachments themselves.</summary>
        public LetterState Things { get; set; }

        /// <summary>The letter in letters.json that has the text; empty for a player's own words.</summary>
        [JsonIgnore]
        public string Table => Writing?.Table ?? Text;
    }

    /// <summary>A letter that isn't from a player. Its text has the keys "mail.NAME.title" and "mail.NAME.text".</summary>
    /// <param name="Sender">The key of the sender's name.</param>
    sealed record LetterKind(string Sender, List<Stack> Things);

    sealed record LetterText(string Language, string Title, string Content);
}

/// <summary>A letter from a player, or one that returns a player's items.</summary>
/// <param name="Role">The sender; 0 if it isn't from a player.</param>
/// <param name="From">The sender's name.</param>
sealed record LetterContent(ulong Role, string From, string Title, string Content, List<Stack> Things)
{
    /// <summary>The letter in letters.json that has the text. If empty, the text is in this record.</summary>
    public string Table { get; init; } = "";
}
