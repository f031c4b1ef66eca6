using System.Text.Json.Serialization;
using chat.client;

namespace Servers;

/// <summary>What has been said in a channel, or between two players, and how much of it each of them has heard for certain.</summary>
sealed class Conversation
{
    /// <summary>In place of a line's number: the member hears everything in another realm.</summary>
    public const ulong Elsewhere = ulong.MaxValue;

    /// <summary>Clients show no more.</summary>
    const int MaxLines = 300;

    /// <summary>Whoever comes in gets all that is new in his talks at once.</summary>
    const int MaxBytes = 256 * 1024;

    /// <summary>So many lines wait for somebody who isn't there.</summary>
    const int MaxUnread = 1000;

    /// <summary>Of the channel; 0: between two.</summary>
    public uint Type { get; init; }

    /// <summary>The channel's name; empty between two.</summary>
    public string Id { get; init; } = "";

    [JsonIgnore]
    public string Name => Type == 0 ? NameOf(Heard.Keys) : NameOf(Type, Id);

    /// <summary>Nobody belongs there, and whoever comes may not read what was said before: it needn't be kept.</summary>
    [JsonIgnore]
    public bool IsOver => Heard.Count == 0;

    /// <summary>The number of the last line that is saved. Nobody hears of later ones yet.</summary>
    [JsonIgnore]
    public ulong LastSaved { get; set; }

    /// <summary>The number of the last line, also when that is forgotten: who has heard it knows.</summary>
    [JsonIgnore]
    public ulong LastLine => Heard.Values.Where(static heard => heard != Elsewhere).Append(Lines is [.., var last] ? last.Mid : 0).Max();

    /// <summary>When somebody needed it; in milliseconds of the machine.</summary>
    [JsonIgnore]
    public long LastUsed { get; set; }

    /// <summary>Somebody has to hear what was said before more can be.</summary>
    [JsonIgnore]
    public bool IsFull => Lines.Count >= MaxUnread || Size >= MaxBytes;

    public List<MsgData> Lines { get; init; } = [];

    /// <summary>By member: the number of the last line.</summary>
    public Dictionary<string, ulong> Heard { get; init; } = [];

    /// <summary>
    /// By member of a channel: the number of the last line before he came. He reads nothing that was said until then: it may have been about
    /// him.
    /// </summary>
    public Dictionary<string, ulong> Came { get; init; } = [];

    /// <summary>Members of a room's channel who aren't in the room now. What is said meanwhile they hear when they are back.</summary>
    [JsonIgnore]
    public HashSet<string> Away { get; } = [];

    /// <summary>By a line's number: what its writer calls it. He says it again when he hasn't heard that it is kept.</summary>
    public Dictionary<ulong, string> Called { get; init; } = [];

    int Size => Lines.Sum(static line => line.CalculateSize());

    public static string NameOf(uint type, string id) => $"{type} {id}";

    public static string NameOf(IEnumerable<string> both) => string.Join(' ', both.Order(StringComparer.Ordinal));

    /// <summary>Whether a record of that name can't be a talk between two.</summary>
    public static bool IsChannel(string name) => char.IsAsciiDigit(name[0]);

    /// <summary>Whether a talk of that name can be one of the user's.</summary>
    public static bool MayBeOf(string name, string user) =>
        name.StartsWith(user + " ", StringComparison.Ordinal) || name.EndsWith(" " + user, StringComparison.Ordinal);

    public string PartnerOf(string member) => Heard.Keys.First(other => other != member);

    public void Add(MsgData line, string called)
    {
        Lines.Add(line);
        Called[line.Mid] = called;
        Trim();
    }

    /// <summary>
    /// Old lines go, but between two none that the other hasn't heard. In a channel it is one of who has said the most: nobody drives out
    /// what others have said, however much he says.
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

    /// <returns>None when the user hasn't said it here, or long ago.</returns>
    public MsgData? Find(string user, string called) =>
        Lines.FindLast(line => line.FromUid == user && Called.GetValueOrDefault(line.Mid) == called);

    /// <summary>Whether the user belongs there, and isn't away.</summary>
    public bool IsReceiving(string user) => Heard.ContainsKey(user) && !Away.Contains(user);

    /// <summary>What the member may not have heard yet.</summary>
    public IEnumerable<MsgData> UnreadBy(string member) => !IsReceiving(member) ? []
        : Lines.Where(line => line.Mid > Heard[member] && line.Mid <= LastSaved && line.FromUid != member);

    bool IsReadByAll(MsgData line) => Heard.All(member => member.Key == line.FromUid || member.Value >= line.Mid);
}
