using Tovrin;

namespace Servers;

/// <summary>All characters of a realm. The lobby and the game servers share it.</summary>
public sealed class CharacterStore
{
    /// <summary>The upper bits of a character's id are its area (the realm). This is the number of bits below them.</summary>
    const int BitsInArea = 28;

    /// <summary>The average time between two new characters. At this rate, the ids of an area last until 2106.</summary>
    const int SecondsBetweenRoles = 16;

    const int MaxNameLength = 40;
    const int MaxRoles = 20;

    /// <summary>Names that players can't use: those of NPCs and of the senders of system mail, in all languages.</summary>
    static readonly string[] reserved = [.. Json.Table<string[]>("names").SelectMany(Translations.Of).Select(static name => name.Text)];

    readonly Database database;
    readonly Records<RoleRecord> records;
    readonly Records<SharedRecord> sharedRecords;
    readonly SortedDictionary<ulong, RoleRecord> roles = [];
    readonly Dictionary<string, SharedRecord> shared = [];

    readonly TimeProvider clock;

    /// <summary>
    /// Ids are never used again, because clients and other realms remember characters by them. They grow with the clock, so this is true
    /// even after a backup was restored.
    /// </summary>
    long lastId;

    /// <param name="area">The realm's id minus 1.</param>
    public CharacterStore(Database database, string kind = "roles", int area = 0, TimeProvider? clock = null)
    {
        (this.database, this.clock) = (database, clock ?? TimeProvider.System);
        records = new Records<RoleRecord>(database, kind);
        sharedRecords = new Records<SharedRecord>(database, kind + "/accounts");
        lastId = records.KeysEverUsed.Select(key => long.TryParse(key, out long role) ? role : 0).Append((long)area << BitsInArea).Max();
        foreach (var (_, role) in records.All)
            Add(role);
    }

    /// <summary>Players of all realms can meet in the chat, so their names must differ.</summary>
    internal IReadOnlyList<CharacterStore> OtherRealms { private get; set; } = [];

    internal IEnumerable<RoleRecord> All => roles.Values;

    public RoleRecord? Find(ulong role) => roles.GetValueOrDefault(role);

    public RoleRecord? Find(string name) => Find(name, All);

    /// <summary>
    /// Finds the character that a player means by a name. Without its accents, the name is enough if it fits only one character in a group.
    /// </summary>
    /// <param name="groups">The most likely characters first.</param>
    internal static RoleRecord? Find(string name, params IEnumerable<RoleRecord>[] groups)
    {
        string typed = NameRules.Tidy(name), plain = NameRules.WithoutAccents(typed);
        return groups.SelectMany(static group => group).FirstOrDefault(role => role.Card.Name.Equals(typed, StringComparison.OrdinalIgnoreCase))
            ?? groups.Select(OnlyOneIn).FirstOrDefault(static found => found != null);

        // One player can use the same name in several realms.
        RoleRecord? OnlyOneIn(IEnumerable<RoleRecord> group)
        {
            var found = group.Where(role => NameRules.WithoutAccents(role.Card.Name).Equals(plain, StringComparison.OrdinalIgnoreCase)).ToArray();
            return found.DistinctBy(static role => role.Card.Name).Count() == 1 ? found[0] : null;
        }
    }

    /// <summary>Oldest first.</summary>
    public IReadOnlyList<RoleRecord> RolesOf(string account) => [.. roles.Values.Where(role => role.Account == account)];

    /// <returns>The new character; null if it is rejected, see <see cref="ReasonToReject"/>.</returns>
    public RoleRecord? Create(string account, Role_Base_Info card, string room = Realm.FirstRoom) => database.Run(() =>
    {
        var role = new RoleRecord { Account = account, Card = card.Clone(), Room = room };
        role.Card.Name = NameRules.Tidy(card.Name);
        (role.Card.Level, role.Card.LifeExperience) = (1, 0);
        if (ReasonToReject(account, role.Card) != RoleCreationError.None)
            return null;
        role.Card.RoleId = NextId();
        Add(role);
        Save(role);
        return role;
    });

    ulong NextId()
    {
        long now = clock.GetUtcNow().ToUnixTimeSeconds() / SecondsBetweenRoles % (1L << BitsInArea);
        return (ulong)(lastId = Math.Max(lastId + 1, (lastId >> BitsInArea << BitsInArea) + now));
    }

    public RoleCreationError ReasonToReject(string account, Role_Base_Info card)
    {
        string name = NameRules.Tidy(card.Name);
        return !WordFilter.IsValidName(name, MaxNameLength) ? RoleCreationError.Invalid
            : NameRules.IsMixed(name) ? RoleCreationError.MixedLetters
            : RolesOf(account).Count >= MaxRoles ? RoleCreationError.TooMany
            : reserved.Any(other => NameRules.AreSimilar(name, other)) ? RoleCreationError.NameOfVillager
            : HasSimilarName(name) || OtherRealms.Any(other => other.HasSimilarName(name, exceptOf: account)) ? RoleCreationError.NameTaken
            : RoleCreationError.None;
    }

    /// <param name="exceptOf">The account whose own characters don't count.</param>
    bool HasSimilarName(string name, string exceptOf = "") =>
        roles.Values.Any(role => role.Account != exceptOf && NameRules.AreSimilar(name, role.Card.Name));

    public bool Delete(string account, ulong role)
    {
        if (Find(role)?.Account != account)
            return false;
        records.Delete($"{role}");
        return roles.Remove(role);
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
    NameOfVillager,
}
