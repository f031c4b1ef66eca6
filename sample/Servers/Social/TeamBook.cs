using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>Who goes together in a realm, in whatever rooms they are. All of these ask and change it, one after the other.</summary>
sealed class TeamBook(string folder)
{
    /// <summary>As the chat numbers kinds of channels.</summary>
    public const uint Lines = 9;

    /// <summary>Beside those: where a team talks live.</summary>
    public const uint Voices = 20;

    const string File = "all";

    readonly RecordFolder<List<Team>> files = new(folder);

    /// <summary>Held by whoever asks or changes anything here.</summary>
    public Lock Gate { get; } = new();

    public List<Team> Teams => field ??= [.. (files.Load(File) ?? []).Where(team => team.Members.Count > 0)];

    /// <summary>By role, as it was written down last.</summary>
    volatile Dictionary<ulong, string> names = [];
    bool isKept = true;

    /// <summary>By role: who stands in a room.</summary>
    public Dictionary<ulong, Player> There { get; } = [];

    public Team? Of(ulong role) => Teams.Find(team => team.Members.Contains(role));

    public bool IsThere(ulong role)
    {
        lock (Gate)
            return There.ContainsKey(role);
    }

    /// <summary>The client of a role, if it stands in a room.</summary>
    public void Tell(ulong role, ServerMessageID what, IMessage message)
    {
        lock (Gate)
            There.GetValueOrDefault(role)?.Send(what, message);
    }

    /// <summary>Whether a role may go where the other leads its team.</summary>
    public bool Leads(ulong role, ulong other)
    {
        lock (Gate)
            return Of(other)?.Members[0] == role;
    }

    /// <summary>Can be asked without the gate.</summary>
    /// <returns>The id of the team of a role; none when it has none, or hasn't come into a room yet.</returns>
    public string? NameOf(ulong role) => names.GetValueOrDefault(role);

    /// <summary>What was said in teams that have ended is nobody's business.</summary>
    public void ForgetLines(ChatServer chat) =>
        chat.KeepOnly(Lines, Teams.ToDictionary(team => team.Id, IEnumerable<ulong>? (team) => team.Members));

    public void Save()
    {
        names = Teams.SelectMany(static team => team.Members.Select(role => (role, team.Id))).ToDictionary();
        isKept = false;
        Keep();
    }

    /// <summary>What can't be written now is tried again.</summary>
    public void Keep()
    {
        lock (Gate)
        {
            isKept = isKept || AtomicFiles.Try("Who goes together", () => files.Save(File, Teams));
        }
    }
}

sealed class Team
{
    public required string Id { get; init; }

    /// <summary>What its founder calls it.</summary>
    public string Name { get; init; } = "";

    /// <summary>Where it talks live. Whoever knows the name can listen there: only members hear it, and it changes when one goes.</summary>
    public string Voices { get; set; } = Guid.NewGuid().ToString("N");

    /// <summary>Roles; the first one leads.</summary>
    public List<ulong> Members { get; init; } = [];

    /// <summary>In milliseconds since 1970.</summary>
    public ulong Began { get; init; }

    /// <summary>Somebody wanted a team before anybody came along: one alone may stay in it.</summary>
    public bool IsFounded { get; init; }

    /// <summary>Whoever wants to may join.</summary>
    public bool IsOpen { get; set; }

    /// <summary>It looks for others, until it is full.</summary>
    public bool IsRecruiting { get; set; }

    /// <summary>The way down that it wants to go; 0: none.</summary>
    public int Dungeon { get; set; }

    public int Difficulty { get; set; }

    /// <summary>By role: what those take along who are ready to set out.</summary>
    public Dictionary<ulong, int[]> Supplies { get; init; } = [];

    /// <summary>Who wants to join, and since when; in seconds since 1970.</summary>
    public Dictionary<ulong, long> Wishes { get; init; } = [];
}
