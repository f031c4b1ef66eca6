using System.Text.Json.Serialization;
using chat.client;

namespace Servers;

/// <summary>The lines of a channel, or of a private conversation, and which of them each member has received.</summary>
sealed class Conversation
{
    /// <summary>Used instead of a line's id if the member reads the copy of the conversation in another realm.</summary>
    public const ulong Elsewhere = ulong.MaxValue;

    /// <summary>Clients show at most this many.</summary>
    const int MaxLines = 300;

    /// <summary>Players receive all unread lines at once when they log in.</summary>
    const int MaxBytes = 256 * 1024;

    /// <summary>The channel's type; 0 for a private conversation.</summary>
    public uint Type { get; init; }

    /// <summary>The channel's id; empty for a private conversation.</summary>
    public string Id { get; init; } = "";

    [JsonIgnore]
    public string Name => Type == 0 ? NameOf(Heard.Keys) : NameOf(Type, Id);

    /// <summary>Whether nobody is left. New members can't read earlier lines, so the channel can be deleted.</summary>
    [JsonIgnore]
    public bool IsOver => Heard.Count == 0;

    /// <summary>The id of the last saved line. Nobody may receive later ones yet.</summary>
    [JsonIgnore]
    public ulong LastSaved { get; set; }

    /// <summary>The id of the last line, even if it was deleted: members who have received it remember its id.</summary>
    [JsonIgnore]
    public ulong LastLine => Heard.Values.Where(static heard => heard != Elsewhere).Append(Lines is [.., var last] ? last.Mid : 0).Max();

    /// <summary>Whether it takes no more lines until the other player has read some.</summary>
    [JsonIgnore]
    public bool IsFull => Size >= MaxBytes;

    public List<MsgData> Lines { get; init; } = [];

    /// <summary>By member: the id of the last line that they have received.</summary>
    public Dictionary<string, ulong> Heard { get; init; } = [];

    /// <summary>
    /// By member of a channel: the id of the last line before they joined. They can't read earlier ones, which may be about them.
    /// </summary>
    public Dictionary<string, ulong> Came { get; init; } = [];

    /// <summary>Members of a room's channel who are disconnected. They get the missed lines on return.</summary>
    [JsonIgnore]
    public HashSet<string> Away { get; } = [];

    /// <summary>By line id: the client's own id of the line, to recognize it when the client sends it again.</summary>
    public Dictionary<ulong, string> Called { get; init; } = [];

    int Size => Lines.Sum(static line => line.CalculateSize());

    public static string NameOf(uint type, string id) => $"{type} {id}";

    public static string NameOf(IEnumerable<string> users) => string.Join(' ', users.Order(StringComparer.Ordinal));

    /// <summary>Whether the record of that name is a channel, and not a private conversation.</summary>
    public static bool IsChannel(string name) => char.IsAsciiDigit(name[0]);

    /// <summary>Whether the private conversation of that name can be one of the user's.</summary>
    public static bool MayBeOf(string name, string user) =>
        name.StartsWith(user + " ", StringComparison.Ordinal) || name.EndsWith(" " + user, StringComparison.Ordinal);

    public string PartnerOf(string member) => Heard.Keys.First(other => other != member);

    public void Add(MsgData line, string guid)
    {
        Lines.Add(line);
        Called[line.Mid] = guid;
        Trim();
    }

    /// <summary>
    /// Deletes old lines; private ones only if both have received them. In a channel, the member with the most lines loses one, so that
    /// nobody can push out the lines of others.
    /// </summary>
    public void Trim()
    {
        while ((Lines.Count > MaxLines || Size >= MaxBytes) && (Type != 0 || IsReadByAll(Lines[0])))
        {
            var old = Type == 0 ? Lines[0] : Lines.GroupBy(static line => line.FromUid).MaxBy(static own => own.Count())!.First();
            Called.Remove(old.Mid);
            Lines.Remove(old);
        }
    }

    /// <returns>Null if the user hasn't written the line here, or it was deleted.</returns>
    public MsgData? Find(string user, string guid) =>
        Lines.FindLast(line => line.FromUid == user && Called.GetValueOrDefault(line.Mid) == guid);

    /// <summary>Whether the user is a member and not disconnected.</summary>
    public bool IsReceiving(string user) => Heard.ContainsKey(user) && !Away.Contains(user);

    /// <summary>Lines that the member may not have received yet.</summary>
    public IEnumerable<MsgData> UnreadBy(string member) => !IsReceiving(member) ? []
        : Lines.Where(line => line.Mid > Heard[member] && line.Mid <= LastSaved && line.FromUid != member);

    bool IsReadByAll(MsgData line) => Heard.All(member => member.Key == line.FromUid || member.Value >= line.Mid);
}
