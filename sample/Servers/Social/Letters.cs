using System.Text.Json;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>Letters to roles, and what lies in them. The lobby shows them; a game server hands over what has been taken out.</summary>
public sealed class Letters
{
    static readonly Dictionary<string, LetterText> texts = Json.Table<Dictionary<string, LetterText>>("letters");

    readonly Realm realm;
    readonly TimeProvider clock;
    readonly RecordFolder<Box> files;
    readonly Dictionary<ulong, Box> boxes = [];
    readonly Lock post = new();

    public Letters(Realm realm, string folder, TimeProvider clock)
    {
        (this.realm, this.clock) = (realm, clock);
        files = new RecordFolder<Box>(folder);
        realm.Lobby.Moved += (role, isThere) =>
        {
            // Everybody finds one when he comes for the first time.
            if (isThere && IsNew(role.Card.RoleId))
                Send(role.Card.RoleId, "welcome");
        };
        realm.Lobby.On(ClientMessageID.ClientSendMailReq, Client_Send_Mail_Req.Parser, ServerMessageID.ServerReceMailRsp, Answer);
    }

    /// <param name="what">A letter of the table.</param>
    public void Send(ulong role, string what)
    {
        lock (post)
        {
            var box = Of(role);
            box.Letters.Add(new Letter { Id = ++box.Last, Text = what, Time = clock.GetUtcNow().ToUnixTimeSeconds() });
            files.Save($"{role}", box);
        }
        realm.Lobby.Tell(role, ServerMessageID.ServerReceMailRsp, new Server_Rece_Mail_Rsp { Code = MailCode.CodeMailNew });
    }

    /// <summary>What the role has taken out of letters and doesn't have yet.</summary>
    internal (ulong Letter, LetterThing[] Things)[] Parcels(ulong role)
    {
        lock (post)
        {
            return [.. Of(role).Letters.Where(letter => letter.Things == LetterState.Taken)
                .Select(letter => (letter.Id, texts[letter.Text].Things))];
        }
    }

    /// <summary>The role has it, and that is written down.</summary>
    internal void HandedOver(ulong role, ulong letter)
    {
        lock (post)
        {
            var box = Of(role);
            box.Letters.Find(known => known.Id == letter)?.Things = LetterState.HandedOver;
            files.Save($"{role}", box);
        }
    }

    bool IsNew(ulong role)
    {
        lock (post)
            return Of(role).Last == 0;
    }

    Server_Rece_Mail_Rsp? Answer(RoleRecord role, Client_Send_Mail_Req request)
    {
        lock (post)
        {
            var box = Of(role.Card.RoleId);
            var answer = new Server_Rece_Mail_Rsp { Code = request.Code };
            if (request.Code == MailCode.CodeMailList)
            {
                answer.Mail.Add(box.Letters.Select(Describe));
                answer.Attachment.Add(box.Letters.Where(letter => texts[letter.Text].Things.Length > 0).Select(Things));
                return answer;
            }
            var asked = box.Letters.Where(letter => request.Mailid.Contains(letter.Id)).ToArray();
            foreach (var letter in asked)
            {
                if (Change(box, letter, request.Code))
                    answer.MailIds.Add(letter.Id);
            }
            if (answer.MailIds.Count == 0)
                return null;
            files.Save($"{role.Card.RoleId}", box);
            return answer;
        }
    }

    /// <returns>False when that can't be done, or has been.</returns>
    static bool Change(Box box, Letter letter, MailCode what)
    {
        bool isFull = letter.Things == LetterState.Inside && texts[letter.Text].Things.Length > 0;
        switch (what)
        {
            case MailCode.CodeMailDetail:
                return letter.IsRead = true;
            case MailCode.CodeMailAttachments when isFull:
                (letter.IsRead, letter.Things) = (true, LetterState.Taken);
                return true;
            case MailCode.CodeMailRemove when !isFull && letter.Things != LetterState.Taken:
                return box.Letters.Remove(letter);
            default:
                return false;
        }
    }

    static Mail Describe(Letter letter)
    {
        var text = texts[letter.Text];
        return new Mail
        {
            MailId = letter.Id,
            SenderInfo = ByteString.CopyFromUtf8(text.Sender),
            SendTime = letter.Time,
            ReceiveTime = letter.Time,
            Subject = "2",
            Contents = JsonSerializer.Serialize(new
            {
                list = text.Texts.Select(one => new { one.Language, one.Title, one.Content }),
            }),
            IsRead = letter.IsRead,
            IsAttachmentsGet = letter.Things != LetterState.Inside,
        };
    }

    static Attachment Things(Letter letter) => new()
    {
        MailId = letter.Id,
        Items = { texts[letter.Text].Things.Select(thing => new MailItem { Itemid = thing.Id, Num = (uint)thing.Count }) },
    };

    Box Of(ulong role)
    {
        if (!boxes.TryGetValue(role, out var box))
            boxes[role] = box = files.Load($"{role}") ?? new Box();
        return box;
    }

    enum LetterState
    {
        Inside,

        /// <summary>It is on the way from here to the role's bag.</summary>
        Taken,

        HandedOver,
    }

    sealed class Box
    {
        public ulong Last { get; set; }

        public List<Letter> Letters { get; init; } = [];
    }

    sealed class Letter
    {
        public ulong Id { get; init; }

        /// <summary>Its name in the table.</summary>
        public required string Text { get; init; }

        /// <summary>Seconds since 1970.</summary>
        public long Time { get; init; }

        public bool IsRead { get; set; }

        public LetterState Things { get; set; }
    }

    sealed record LetterText(string Sender, LetterLanguage[] Texts, LetterThing[] Things);

    sealed record LetterLanguage(string Language, string Title, string Content);
}

/// <param name="Id">The number by which clients know such things.</param>
sealed record LetterThing(uint Id, string Prefab, int Count);
