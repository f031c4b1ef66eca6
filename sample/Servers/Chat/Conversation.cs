using System.Text.Json.Serialization;
using chat.client;

namespace Servers;

/// <summary>The lines of a channel, or of a private conversation, and which of them each member has received.</summary>
sealed class Conversation
{
    /// <summary>The value in <see cref="Heard"/> for a member who reads the copy of the conversation in another realm.</summary>
    public const ulong Elsewhere = ulong.MaxValue;

    /// <summary>Clients show at most this many.</summary>
    const int MaxLines = 300;

    /// <summary>The channel's type; 0 for a private conversation.</summary>
    public uint Type { get; init; }

    /// <summary>The channel's id; empty for a private conversation.</summary>
    public string Id { get; init; } = "";

    [JsonIgnore]
    public string Name => Type == 0 ? NameOf(Heard.Keys) : NameOf(Type, Id);

    /// <summary>The id of the last saved line. Nobody may receive later ones yet.</summary>
    [JsonIgnore]
    public ulong LastSaved { get; set; }

    /// <summary>The id of the last line, even if it was deleted: members who have received it remember its id.</summary>
    [JsonIgnore]
    public ulong LastLine => Heard.Values.Where(static heard => heard != Elsewhere).Append(Lines is [.., var last] ? last.Mid : 0).Max();

    /// <summary>Each is saved as a record of its own. Only older conversations contain them.</summary>
    [JsonIgnore(Condition = JsonIgnoreCondition.WhenWriting)]
    public List<MsgData> Lines { get; init; } = [];

    /// <summary>By member: the id of the last line that they have received.</summary>
    public Dictionary<string, ulong> Heard { get; init; } = [];

    /// <summary>
    /// By member of a channel: the id of the last line before they joined. They only get later ones, because the others may have
    /// written about them before.
    /// </summary>
    public Dictionary<string, ulong> Came { get; init; } = [];

    /// <summary>Members of a room's channel who are disconnected. They get the missed lines on return.</summary>
    [JsonIgnore]
    public HashSet<string> Away { get; } = [];

    /// <summary>By line id: the client's own id of the line, to recognize it when the client sends it again.</summary>
    [JsonIgnore(Condition = JsonIgnoreCondition.WhenWriting)]
    public Dictionary<ulong, string> Called { get; init; } = [];

    public static string NameOf(uint type, string id) => $"{type} {id}";

    public static string NameOf(IEnumerable<string> users) => string.Join(' ', users.Order(StringComparer.Ordinal));

    /// <param name="id">The channel's id, or the user's partner in a private conversation.</param>
    public static string NameOf(string user, uint type, string id) => type == 0 ? NameOf([user, id]) : NameOf(type, id);

    public string PartnerOf(string member) => Heard.Keys.First(other => other != member);

    /// <returns>The oldest line if it was removed, because there are too many.</returns>
    public MsgData? Add(MsgData line, string guid)
    {
        Lines.Add(line);
        Called[line.Mid] = guid;
        if (Lines.Count <= MaxLines)
            return null;
        var oldest = Lines[0];
        Called.Remove(oldest.Mid);
        Lines.RemoveAt(0);
        return oldest;
    }

    /// <returns>Null if the user hasn't written the line here, or it was deleted.</returns>
    public MsgData? Find(string user, string guid) =>
        Lines.FindLast(line => line.FromUid == user && Called.GetValueOrDefault(line.Mid) == guid);

    /// <summary>Whether the user is a member and not disconnected.</summary>
    public bool IsReceiving(string user) => Heard.ContainsKey(user) && !Away.Contains(user);

    /// <summary>Lines that the member may not have received yet.</summary>
    public IEnumerable<MsgData> UnreadBy(string member) => !IsReceiving(member) ? []
        : Lines.Where(line => line.Mid > Heard[member] && line.Mid <= LastSaved && line.FromUid != member);
}

/// <param name="Guid">The client's own id of the line.</param>
sealed record SavedLine(string Guid, MsgData Line);
