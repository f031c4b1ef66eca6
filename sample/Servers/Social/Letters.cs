using System.Text.Json;
using System.Text.Json.Serialization;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>Letters to roles, and what lies in them. The lobby shows them; a game server hands over what has been taken out.</summary>
public sealed class Letters
{
    static readonly Dictionary<string, LetterText> texts = Json.Table<Dictionary<string, LetterText>>("letters");

    /// <summary>Clients show it when there is none in their own.</summary>
    const string AnyLanguage = "en";

    /// <summary>Everybody's first letter.</summary>
    const string Welcome = "welcome";

    /// <summary>More from strangers would be no pleasure to read.</summary>
    const int Most = 100;
    const int MostOfOne = 20;

    /// <summary>Of all that strangers have written. Clients hear of all letters at once.</summary>
    const int MostSigns = 60_000;

    /// <summary>So many are remembered of those that are gone.</summary>
    const int MostThrownAway = 500;

    /// <summary>Scripts may count with numbers that have fractions.</summary>
    const long LargestNumber = 1L << 53;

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
            if (isThere)
                Greet(role.Card.RoleId);
        };
        realm.Lobby.On(ClientMessageID.ClientSendMailReq, Client_Send_Mail_Req.Parser, ServerMessageID.ServerReceMailRsp, Answer);
    }

    /// <param name="what">A letter of the table.</param>
    public void Send(ulong role, string what) => Send(role, new Letter { Text = what });

    /// <summary>Somebody has written it. When it comes a second time, it is known by its key.</summary>
    internal void Send(ulong role, Writing writing) => Send(role, new Letter { Writing = writing });

    /// <summary>
    /// Whether the role can get one more letter of that writer, whichever of his roles wrote those that it has. Of a friend's only the
    /// unread ones count: however much others write, and however many are kept, he finds room.
    /// </summary>
    /// <param name="writer">An account.</param>
    internal bool HasRoom(ulong role, string writer, bool isFriend)
    {
        lock (post)
        {
            var letters = Of(role).Letters.Where(letter => letter.Table == "").ToArray();
            if (letters.Count(letter => letter.Writing!.Account == writer && !(isFriend && letter.IsRead)) >= MostOfOne)
                return false;
            var strangers = letters.Select(letter => letter.Writing!).Where(writing => !writing.IsFriends).ToArray();
            return isFriend
                || strangers.Length < Most && strangers.Sum(writing => writing.Title.Length + writing.Content.Length) < MostSigns;
        }
    }

    /// <summary>
    /// What the role has taken out of letters and doesn't have yet, and what it doesn't want, with the role that gets it back; 0: none does.
    /// </summary>
    internal (ulong Letter, Stack[] Things, ulong Back)[] Parcels(ulong role)
    {
        lock (post)
        {
            return [.. Of(role).Letters.Where(letter => letter.IsKnown && letter.Things is LetterState.Taken or LetterState.Refused)
                .Select(letter => (letter.Id, ThingsIn(letter).Select(thing => thing with { }).ToArray(),
                    letter.Things == LetterState.Refused ? letter.Writing!.Role : 0))];
        }
    }

    /// <summary>The role has it, or has sent it back, and that is written down.</summary>
    internal void HandedOver(ulong role, ulong letter)
    {
        lock (post)
        {
            var box = Of(role);
            if (box.Letters.Find(known => known.Id == letter) is { Things: LetterState.Refused } refused)
                box.ThrowAway(refused);
            else
                box.Letters.Find(known => known.Id == letter)?.Things = LetterState.HandedOver;
            Save(role, box);
        }
    }

    Server_Rece_Mail_Rsp? Answer(RoleRecord role, Client_Send_Mail_Req request)
    {
        lock (post)
        {
            var box = Of(role.Card.RoleId);
            var answer = new Server_Rece_Mail_Rsp { Code = request.Code };
            if (request.Code == MailCode.CodeMailList)
            {
                // Of thousands, the latest: the others follow when some of these are thrown away.
                answer.Mail.Add(Peer.WhatFits(box.Known.Reverse().Select(Describe)).Reverse());
                answer.Attachment.Add(box.Known.TakeLast(answer.Mail.Count).Where(letter => ThingsIn(letter).Count > 0).Select(Things));
                return answer;
            }
            var asked = request.Mailid.ToHashSet();
            foreach (var letter in box.Known.Where(letter => asked.Contains(letter.Id)).ToArray())
            {
                if (Change(box, letter, request.Code))
                    answer.MailIds.Add(letter.Id);
            }
            if (answer.MailIds.Count == 0)
                return null;
            Save(role.Card.RoleId, box);
            return answer;
        }
    }

    /// <returns>False when that can't be done, or has been.</returns>
    static bool Change(Box box, Letter letter, MailCode what)
    {
        bool isFull = letter.Things == LetterState.Inside && ThingsIn(letter).Count > 0;
        switch (what)
        {
            case MailCode.CodeMailDetail:
                return letter.IsRead = true;
            case MailCode.CodeMailAttachments when isFull:
                (letter.IsRead, letter.Things) = (true, LetterState.Taken);
                return true;
            case MailCode.CodeMailRemove when isFull && letter.Table == "":
                letter.Things = LetterState.Refused;
                return true;
            case MailCode.CodeMailRemove when !isFull && letter.Things != LetterState.Taken:
                box.ThrowAway(letter);
                return true;
            default:
                return false;
        }
    }

    static Mail Describe(Letter letter)
    {
        var text = letter.Writing is { Table: "" } own
            ? new LetterText(own.From, [new LetterLanguage(AnyLanguage, own.Title, own.Content)], [])
            : texts[letter.Table];
        return new Mail
        {
            MailId = letter.Id,
            SenderId = letter.Writing?.Role ?? 0,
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
        Items = { ThingsIn(letter).Select(thing => new MailItem { Itemid = thing.Good.Id, Num = (uint)thing.Count }) },
    };

    static List<Stack> ThingsIn(Letter letter) => letter.Writing?.Things ?? texts[letter.Text].Things;

    /// <summary>Everybody finds a letter when he comes for the first time.</summary>
    void Greet(ulong role)
    {
        lock (post)
        {
            if (Of(role).Last == 0)
                Send(role, Welcome);
        }
    }

    void Send(ulong role, Letter letter)
    {
        lock (post)
        {
            var box = Of(role);
            if (letter.Writing is { Key: var key } && (box.ThrownAway.Contains(key) || box.Letters.Exists(known => known.Writing?.Key == key)))
                return;

            // Somebody may write to a role that has never come.
            if (box.Last == 0 && letter.Text != Welcome)
                Add(box, new Letter { Text = Welcome });
            Add(box, letter);
            Save(role, box);
        }
        realm.Lobby.Post(() => realm.Lobby.Tell(
            role, ServerMessageID.ServerReceMailRsp, new Server_Rece_Mail_Rsp { Code = MailCode.CodeMailNew }));
    }

    void Add(Box box, Letter letter)
    {
        letter.Time = clock.GetUtcNow().ToUnixTimeSeconds();

        // Never one that there was before: roles remember which letters they have emptied, also when the box was damaged and begins anew.
        letter.Id = box.Last = (ulong)Random.Shared.NextInt64(1, LargestNumber);
        box.Letters.Add(letter);
    }

    /// <summary>What can't be written down didn't happen: whoever sent it, or took it out, tries again.</summary>
    void Save(ulong role, Box box)
    {
        try
        {
            files.Save($"{role}", box);
        }
        catch
        {
            boxes.Remove(role);
            throw;
        }
    }

    Box Of(ulong role)
    {
        if (boxes.TryGetValue(role, out var box))
            return box;
        boxes[role] = box = files.Load($"{role}") ?? new Box();
        foreach (var letter in box.Letters.Where(letter => !letter.IsKnown))
            Console.Error.WriteLine($"There is no letter \"{letter.Table}\" any more; the one to role {role} is passed over");
        return box;
    }

    enum LetterState
    {
        Inside,

        /// <summary>It is on the way from here to the role's bag.</summary>
        Taken,

        HandedOver,

        /// <summary>The role has thrown it away with the letter, and it is on the way back to who has sent it.</summary>
        Refused,
    }

    sealed class Box
    {
        /// <summary>The number of the letter that came last; 0: none ever did.</summary>
        public ulong Last { get; set; }

        public List<Letter> Letters { get; init; } = [];

        /// <summary>The last ones, by their keys. After a power cut a sender who comes back later may send one again, with all that was in it.</summary>
        public List<Guid> ThrownAway { get; init; } = [];

        [JsonIgnore]
        public IEnumerable<Letter> Known => Letters.Where(letter => letter.IsKnown && letter.Things != LetterState.Refused);

        public void ThrowAway(Letter letter)
        {
            if (letter.Writing is { } writing)
                ThrownAway.Add(writing.Key);
            ThrownAway.RemoveRange(0, Math.Max(0, ThrownAway.Count - MostThrownAway));
            Letters.Remove(letter);
        }
    }

    sealed class Letter
    {
        public ulong Id { get; set; }

        /// <summary>Its name in the table, when no player has written it.</summary>
        public string Text { get; init; } = "";

        public Writing? Writing { get; init; }

        /// <summary>Seconds since 1970.</summary>
        public long Time { get; set; }

        public bool IsRead { get; set; }

        public LetterState Things { get; set; }

        /// <summary>Of the letter whose words it has; empty: a player's own.</summary>
        [JsonIgnore]
        public string Table => Writing?.Table ?? Text;

        [JsonIgnore]
        public bool IsKnown => texts.ContainsKey(Table) || (Writing != null && Table == "");
    }

    sealed record LetterText(string Sender, LetterLanguage[] Texts, List<Stack> Things);

    sealed record LetterLanguage(string Language, string Title, string Content);
}

/// <summary>What a player has written, and put into it.</summary>
/// <param name="Key">There is no other letter with it.</param>
/// <param name="Role">Who wrote it.</param>
/// <param name="From">His name.</param>
sealed record Writing(Guid Key, ulong Role, string From, string Title, string Content, List<Stack> Things)
{
    /// <summary>A letter of the table whose words it has; empty: it has its own.</summary>
    public string Table { get; init; } = "";

    /// <summary>Whose role wrote it; it may be deleted.</summary>
    public string Account { get; init; } = "";

    /// <summary>He was the reader's friend then.</summary>
    public bool IsFriends { get; init; }
}
