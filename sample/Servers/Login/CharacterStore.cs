using Tovrin;

namespace Servers;

/// <summary>All roles of a realm. The lobby and the game servers share it.</summary>
public sealed class CharacterStore
{
    /// <summary>Clients tell by the higher part of a role's number to which area it belongs.</summary>
    const int BitsInArea = 28;

    /// <summary>On an average. So the numbers of an area last until 2106.</summary>
    const int SecondsBetweenRoles = 16;

    /// <summary>Everybody in a room gets the cards of all others.</summary>
    const int MaxNameLength = 40;
    const int MaxCardSize = 1000;
    const int MaxRoles = 20;

    /// <summary>
    /// Of the land's people, and of all who write letters to everybody, in each language in which players read them: who had such a name
    /// could ask newcomers for anything.
    /// </summary>
    static readonly ComparedName[] reserved = [.. Json.Table<string[]>("names").Select(static name => new ComparedName(name))];

    readonly Records<RoleRecord> records;
    readonly Records<SharedRecord> sharedRecords;
    readonly SortedDictionary<ulong, RoleRecord> roles = [];
    readonly Dictionary<string, SharedRecord> shared = [];
    readonly Lock gate = new();

    /// <summary>Held around the other one: nobody gets a name that somebody else is just getting in another realm.</summary>
    static readonly Lock naming = new();

    readonly TimeProvider clock;

    /// <summary>
    /// Never given out again: clients and other realms remember others by it. As it grows with the clock, they may do so also when all this
    /// comes back from an older copy.
    /// </summary>
    long lastId;

    public CharacterStore(Database database, string kind = "roles", int area = 0, TimeProvider? clock = null)
    {
        this.clock = clock ?? TimeProvider.System;
        records = new Records<RoleRecord>(database, kind);
        sharedRecords = new Records<SharedRecord>(database, kind + "/accounts");
        lastId = records.KeysEverUsed.Select(key => long.TryParse(key, out long role) ? role : 0).Append((long)area << BitsInArea).Max();
        foreach (var (key, role) in records.All)
        {
            if (role.Card.RoleId.ToString() == key)
                Add(role);
            else
                Console.Error.WriteLine($"The record \"{key}\" is that of role {role.Card.RoleId}, and passed over");
        }
    }

    /// <summary>Those of the other realms of the same world. Their players write to each other, and know each other by name.</summary>
    internal IReadOnlyList<CharacterStore> OtherRealms { private get; set; } = [];

    public RoleRecord? Find(ulong role)
    {
        lock (gate)
            return roles.GetValueOrDefault(role);
    }

    public RoleRecord? Find(string name)
    {
        var wanted = new ComparedName(name);
        lock (gate)
        {
            return roles.Values.FirstOrDefault(role => role.Card.Name == wanted.Tidy)
                ?? roles.Values.FirstOrDefault(role => role.ComparedName.IsSame(wanted));
        }
    }

    /// <summary>In the order in which they were made.</summary>
    public IReadOnlyList<RoleRecord> RolesOf(string account)
    {
        lock (gate)
            return [.. roles.Values.Where(role => role.Account == account)];
    }

    /// <returns>The role with its new id; none when something speaks against it, see <see cref="ReasonToReject"/>.</returns>
    /// <exception cref="IOException">The disk refuses it.</exception>
    public RoleRecord? Create(string account, Role_Base_Info card, string room = Realm.FirstRoom)
    {
        lock (naming)
        {
            var made = new RoleRecord { Account = account, Card = card.Clone(), Room = room };
            made.Card.Name = NameRules.Tidy(card.Name);
            foreach (var color in made.Card.Avatarcolor)
                (color.R, color.G, color.B) = (Math.Clamp(color.R, 0, 255), Math.Clamp(color.G, 0, 255), Math.Clamp(color.B, 0, 255));
            if (ReasonToReject(account, made.Card) != RoleCreationError.None)
                return null;
            lock (gate)
                made.Card.RoleId = NextId();
            (made.Card.Level, made.Card.LifeExperience) = (1, 0);
            records.Add($"{made.Card.RoleId}", made);
            lock (gate)
                Add(made);
            return made;
        }
    }

    ulong NextId()
    {
        long now = clock.GetUtcNow().ToUnixTimeSeconds() / SecondsBetweenRoles % (1L << BitsInArea);
        return (ulong)(lastId = Math.Max(lastId + 1, (lastId >> BitsInArea << BitsInArea) + now));
    }

    /// <returns>What speaks against such a role.</returns>
    public RoleCreationError ReasonToReject(string account, Role_Base_Info card)
    {
        var name = new ComparedName(card.Name);
        return !WordFilter.IsValidName(name.Tidy, MaxNameLength) || card.CalculateSize() > MaxCardSize ? RoleCreationError.Invalid
            : NameRules.IsMixed(name.Tidy) ? RoleCreationError.MixedLetters
            : RolesOf(account).Count >= MaxRoles ? RoleCreationError.TooMany
            : HasSimilarName(name) || OtherRealms.Any(other => other.HasSimilarName(name, besides: account))
                || reserved.Any(name.LooksLike) ? RoleCreationError.NameTaken
            : RoleCreationError.None;
    }

    /// <param name="besides">Whose own roles may be called the same.</param>
    bool HasSimilarName(ComparedName name, string besides = "")
    {
        lock (gate)
            return roles.Values.Any(role => role.Account != besides && role.ComparedName.LooksLike(name));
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

    /// <summary>A deleted role doesn't come back, though it may still stand in a room.</summary>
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

/// <summary>Why a role isn't made. Clients have a text for each.</summary>
public enum RoleCreationError
{
    None,

    /// <summary>By somebody whose name is the same, or looks so.</summary>
    NameTaken,

    MixedLetters,
    Invalid,
    TooMany,

    /// <summary>By the disk.</summary>
    NotSaved,
}
