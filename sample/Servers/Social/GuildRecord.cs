using System.Text.Json.Serialization;
using Tovrin;

namespace Servers;

/// <summary>People who belong together, and what is kept of them. Times are in seconds since 1970.</summary>
sealed class GuildRecord
{
    public long Id { get; init; }

    public required string Name { get; init; }

    [JsonIgnore]
    public ComparedName ComparedName => field ??= new ComparedName(Name);

    /// <summary>What it says of itself to others.</summary>
    public string Slogan { get; set; } = "";

    /// <summary>What its members are to know.</summary>
    public string Notice { get; set; } = "";

    /// <summary>Whoever wants to may join.</summary>
    public bool IsOpen { get; set; }

    public GuildIcon Icon { get; set; } = new();

    public int Level { get; set; } = 1;

    public long Honour { get; set; }

    /// <summary>By role.</summary>
    public Dictionary<ulong, GuildMember> Members { get; init; } = [];

    /// <summary>Who has asked to join, and since when.</summary>
    public Dictionary<ulong, long> Wishes { get; init; } = [];

    [JsonIgnore]
    public ulong President => Members.MinBy(member => member.Value.Post).Key;
}

sealed class GuildMember
{
    /// <summary>A lower number is a higher post.</summary>
    public GuildPost Post { get; set; } = GuildPost.PostMember;

    /// <summary>Honour that the guild owes to him.</summary>
    public long Contribution { get; set; }

    /// <summary>Of all the honour that he has ever earned, so much is counted, or was another guild's; none: he hasn't earned any here.</summary>
    public long? Counted { get; set; }
}

/// <summary>What a level allows.</summary>
/// <param name="Honour">So much the next level costs; 0: there is none.</param>
sealed record GuildLevel(int People, int Honour);
