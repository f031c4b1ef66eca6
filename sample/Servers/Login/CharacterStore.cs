using Tovrin;

namespace Servers;

/// <summary>All characters of a realm. The lobby and the game servers share it.</summary>
public sealed class CharacterStore
{
    /// <summary>The bits of a character's id below those of its area (the realm).</summary>
    const int BitsInArea = 28;

    /// <summary>The average time between two new characters. At this rate, the ids of an area last until 2106.</summary>
    const int SecondsBetweenRoles = 16;

    const int MaxNameLength = 40;
    const int MaxRoles = 20;

    /// <summary>The names of NPCs and of the senders of system mail, in all languages. Players could pretend to be them.</summary>
    static readonly ComparedName[] reserved = [.. Json.Table<string[]>("names").Select(static name => new ComparedName(name))];

    readonly Records<RoleRecord> records;
    readonly Records<SharedRecord> sharedRecords;
    readonly SortedDictionary<ulong, RoleRecord> roles = [];
    readonly Dictionary<string, SharedRecord> shared = [];
    readonly Lock gate;

    readonly TimeProvider clock;

    /// <summary>
    /// Ids are never used again, because clients and other realms remember characters by them. They grow with the clock, so this is true
    /// even after a backup was restored.
    /// </summary>
    long lastId;

    public CharacterStore(Database database, string kind = "roles", int area = 0, TimeProvider? clock = null)
    {
        (this.clock, gate) = (clock ?? TimeProvider.System, database.Gate);
        records = new Records<RoleRecord>(database, kind);
        sharedRecords = new Records<SharedRecord>(database, kind + "/accounts");
        lastId = records.KeysEverUsed.Select(key => long.TryParse(key, out long role) ? role : 0).Append((long)area << BitsInArea).Max();
        foreach (var (_, role) in records.All)
            Add(role);
    }

    /// <summary>Players of all realms can meet in the chat, so their names must differ.</summary>
    internal IReadOnlyList<CharacterStore> OtherRealms { private get; set; } = [];

    public RoleRecord? Find(ulong role)
    {
        lock (gate)
            return roles.GetValueOrDefault(role);
    }

    public RoleRecord? Find(string name)
    {
        var comparedName = new ComparedName(name);
        lock (gate)
        {
            return roles.Values.FirstOrDefault(role => role.Card.Name == comparedName.Tidy)
                ?? roles.Values.FirstOrDefault(role => role.ComparedName.IsSame(comparedName));
        }
    }

    /// <summary>Oldest first.</summary>
    public IReadOnlyList<RoleRecord> RolesOf(string account)
    {
        lock (gate)
            return [.. roles.Values.Where(role => role.Account == account)];
    }

    /// <returns>The new character; null if it is rejected, see <see cref="ReasonToReject"/>.</returns>
    /// <exception cref="IOException">The character can't be saved.</exception>
    public RoleRecord? Create(string account, Role_Base_Info card, string room = Realm.FirstRoom)
    {
        var role = new RoleRecord { Account = account, Card = card.Clone(), Room = room };
        role.Card.Name = NameRules.Tidy(card.Name);
        (role.Card.Level, role.Card.LifeExperience) = (1, 0);
        lock (gate)
        {
            if (ReasonToReject(account, role.Card) != RoleCreationError.None)
                return null;
            role.Card.RoleId = NextId();
            Add(role);
        }
        try
        {
            records.Add($"{role.Card.RoleId}", role);
            return role;
        }
        catch (IOException)
        {
            lock (gate)
                roles.Remove(role.Card.RoleId);
            throw;
        }
    }

    ulong NextId()
    {
        long now = clock.GetUtcNow().ToUnixTimeSeconds() / SecondsBetweenRoles % (1L << BitsInArea);
        return (ulong)(lastId = Math.Max(lastId + 1, (lastId >> BitsInArea << BitsInArea) + now));
    }

    public RoleCreationError ReasonToReject(string account, Role_Base_Info card)
    {
        var name = new ComparedName(card.Name);
        return !WordFilter.IsValidName(name.Tidy, MaxNameLength) ? RoleCreationError.Invalid
            : NameRules.IsMixed(name.Tidy) ? RoleCreationError.MixedLetters
            : RolesOf(account).Count >= MaxRoles ? RoleCreationError.TooMany
            : HasSimilarName(name) || OtherRealms.Any(other => other.HasSimilarName(name, exceptOf: account))
                || reserved.Any(name.LooksLike) ? RoleCreationError.NameTaken
            : RoleCreationError.None;
    }

    /// <param name="exceptOf">The account whose own characters don't count.</param>
    bool HasSimilarName(ComparedName name, string exceptOf = "")
    {
        lock (gate)
            return roles.Values.Any(role => role.Account != exceptOf && role.ComparedName.LooksLike(name));
    }

    public bool Delete(string account, ulong role)
    {
        lock (gate)
        {
            if (roles.GetValueOrDefault(role)?.Account != account)
                return false;
            records.Delete($"{role}");
            return roles.Remove(role);
        }
    }

    /// <summary>Ignores deleted characters: they may still be in a room for a moment.</summary>
    public void Save(RoleRecord role)
    {
        if (ReferenceEquals(Find(role.Card.RoleId), role))
            records.Save($"{role.Card.RoleId}", role);
    }

    public void Save(SharedRecord record) => sharedRecords.Save(record.Account, record);

    void Add(RoleRecord role)
    {
        if (!shared.TryGetValue(role.Account, out var common))
            shared[role.Account] = common = sharedRecords.Load(role.Account) ?? new SharedRecord { Account = role.Account };
        role.Shared = common;
        roles.Add(role.Card.RoleId, role);
    }
}

/// <summary>Why a character isn't created. Clients have a text for each value.</summary>
public enum RoleCreationError
{
    None,

    /// <summary>Also for names that look like that of another player.</summary>
    NameTaken,

    MixedLetters,
    Invalid,
    TooMany,
    NotSaved,
}
