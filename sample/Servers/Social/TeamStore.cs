using System.Text.Json.Serialization;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>The teams of a realm. Members can be in different rooms.</summary>
sealed class TeamStore(Database database, string kind)
{
    /// <summary>The type of the teams' text channels in the chat.</summary>
    public const uint TextChannel = 9;

    /// <summary>The type of their voice channels.</summary>
    public const uint VoiceChannel = 20;

    const string All = "all";

    readonly Records<List<Team>> records = new(database, kind);

    public List<Team> Teams => field ??= [.. (records.Load(All) ?? []).Where(static team => team is { Members.Count: > 0 })];

    /// <summary>Characters who are in a room now.</summary>
    public Dictionary<ulong, Player> PlayersInRooms { get; } = [];

    public Team? TeamOf(ulong role) => Teams.Find(team => team.Members.Contains(role));

    public bool IsInRoom(ulong role) => PlayersInRooms.ContainsKey(role);

    /// <summary>Sends a message to a character. Does nothing if the character isn't in a room.</summary>
    public void Send(ulong role, ServerMessageID id, IMessage message) => PlayersInRooms.GetValueOrDefault(role)?.Send(id, message);

    public bool Leads(ulong leader, ulong member) => TeamOf(member)?.Members[0] == leader;

    public void Save() => records.Save(All, Teams);
}

sealed class Team
{
    public required string Id { get; init; }

    /// <summary>Chosen by the founder.</summary>
    public string Name { get; init; } = "";

    /// <summary>
    /// The name of the voice channel. Anyone who knows it can listen, so it is only sent to members, and changes when a member leaves.
    /// </summary>
    public string Voices { get; set; } = Guid.NewGuid().ToString("N");

    /// <summary>Character ids. The first one is the leader.</summary>
    public List<ulong> Members { get; init; } = [];

    /// <summary>The members who were online when the team was last sent to them.</summary>
    [JsonIgnore]
    public ulong[] ReportedOnline { get; set; } = [];

    /// <summary>The members who know that only they or only the leader are in the dungeon.</summary>
    [JsonIgnore]
    public HashSet<ulong> ReportedApart { get; } = [];

    /// <summary>The time of creation, in milliseconds since 1970.</summary>
    public ulong Began { get; init; }

    /// <summary>Whether a player created the team alone. Other teams begin with an accepted invitation.</summary>
    public bool IsFounded { get; init; }

    /// <summary>Whether players can join without approval.</summary>
    public bool IsOpen { get; set; }

    /// <summary>Whether the team is looking for members. This ends when the team is full.</summary>
    public bool IsRecruiting { get; set; }

    /// <summary>The dungeon that the team wants to enter; 0 if none is chosen.</summary>
    public int Dungeon { get; set; }

    public int Difficulty { get; set; }

    /// <summary>The supplies that each member has chosen. Members who have done so are ready.</summary>
    public Dictionary<ulong, int[]> Supplies { get; init; } = [];

    /// <summary>Who has asked to join, and when; in seconds since 1970.</summary>
    public Dictionary<ulong, long> Wishes { get; init; } = [];
}
