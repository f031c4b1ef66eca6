using System.Text.Json.Serialization;
using Tovrin;

namespace Servers;

/// <summary>The saved state of a guild. Times are in seconds since 1970.</summary>
sealed class GuildRecord
{
    public long Id { get; init; }

    public required string Name { get; init; }

    /// <summary>Shown to everybody.</summary>
    public string Slogan { get; set; } = "";

    /// <summary>Shown to members only.</summary>
    public string Notice { get; set; } = "";

    /// <summary>Whether players can join without approval.</summary>
    public bool IsOpen { get; set; }

    public GuildIcon Icon { get; set; } = new();

    public int Level { get; set; } = 1;

    public long Honour { get; set; }

    /// <summary>By character id.</summary>
    public Dictionary<ulong, GuildMember> Members { get; init; } = [];

    /// <summary>Who has asked to join, and when.</summary>
    public Dictionary<ulong, long> Wishes { get; init; } = [];

    [JsonIgnore]
    public ulong President => Members.MinBy(member => member.Value.Post).Key;
}

sealed class GuildMember
{
    /// <summary>A lower number is a higher rank.</summary>
    public GuildPost Post { get; set; } = GuildPost.PostMember;

    /// <summary>The honour that the member has earned for the guild.</summary>
    public long Contribution { get; set; }
}

/// <summary>What a guild's level allows.</summary>
/// <param name="Honour">The price of the next level; 0 if there is none.</param>
sealed record GuildLevel(int MaxMembers, int Honour);
