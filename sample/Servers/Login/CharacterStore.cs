using Tovrin;

namespace Servers;

/// <summary>All roles of a realm, each in a file of its own. The lobby and the game servers share it.</summary>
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

    readonly RecordFolder<RoleRecord> files;
    readonly RecordFolder<SharedRecord> sharedFiles;
    readonly SortedDictionary<ulong, RoleRecord> roles = [];
    readonly Dictionary<string, SharedRecord> shared = [];
    readonly Lock gate = new();

    /// <summary>Held around the other one, by whoever writes: nobody who only looks somebody up waits for the disk.</summary>
    readonly Lock writing = new();

    /// <summary>Held around both: nobody gets a name that somebody else is just getting in another realm.</summary>
    static readonly Lock naming = new();

    /// <summary>Grows with each description of roles, in whatever room.</summary>
    static long lastMoment;

    readonly TimeProvider clock;

    /// <summary>
    /// Never given out again: clients and other realms remember others by it. As it grows with the clock, they may do so also when all this
    /// comes back from an older copy.
    /// </summary>
    long lastId;

    public CharacterStore(string folder, int area = 0, TimeProvider? clock = null)
    {
        this.clock = clock ?? TimeProvider.System;
        AtomicFiles.FinishAll(folder);
        files = new RecordFolder<RoleRecord>(folder);
        sharedFiles = new RecordFolder<SharedRecord>(Path.Combine(folder, "accounts"));
        lastId = files.NamesEverUsed.Select(name => long.TryParse(name, out long role) ? role : 0).Append((long)area << BitsInArea).Max();
        foreach (string name in files.Names)
        {
            if (files.Load(name) is not { } role)
                continue;
            if (role.Card.RoleId.ToString() == name)
                Add(role);
            else
                Console.Error.WriteLine($"The record \"{name}\" is that of role {role.Card.RoleId}, and passed over");
        }
    }

    /// <summary>What is described later than this has all that was done until now.</summary>
    internal static long Moment => Interlocked.Read(ref lastMoment);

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
    public RoleRecord? Create(string account, Role_Base_Info card, string room = Realm.FirstRoom)
    {
        lock (naming)
        lock (writing)
        {
            var made = new RoleRecord { Account = account, Card = card.Clone(), Room = room };
            made.Card.Name = NameRules.Tidy(card.Name);
            foreach (var color in made.Card.Avatarcolor)
                (color.R, color.G, color.B) = (Math.Clamp(color.R, 0, 255), Math.Clamp(color.G, 0, 255), Math.Clamp(color.B, 0, 255));
            if (ReasonToReject(account, made.Card) != RoleCreationError.None)
                return null;
            lock (gate)
            {
                made.Card.RoleId = NextId();
                (made.Card.Level, made.Card.LifeExperience) = (1, 0);
                Add(made);
            }
            try
            {
                Save(made);
            }
            catch
            {
                // His player will try it again, by the same name.
                lock (gate)
                    roles.Remove(made.Card.RoleId);
                throw;
            }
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
        lock (writing)
        {
            if (Find(role)?.Account != account)
                return false;
            files.Delete(role.ToString());
            lock (gate)
                return roles.Remove(role);
        }
    }

    /// <summary>Who is only damaged may still be mended by hand.</summary>
    internal bool IsDeleted(ulong role) => files.IsDeleted($"{role}");

    public void Save(RoleRecord role) => Write(TakeSnapshots([role]));

    /// <summary>The roles as they are now, with what has changed of their accounts' own.</summary>
    internal static CharacterSnapshots TakeSnapshots(IReadOnlyCollection<RoleRecord> changed)
    {
        var common = changed.Select(role => role.Shared).Where(record => record.IsChanged).Distinct().ToArray();
        long moment = Interlocked.Increment(ref lastMoment);
        var now = new CharacterSnapshots(
            [.. changed.Select(role => new Snapshot<RoleRecord>(role, RecordFolder<RoleRecord>.Serialize(role), moment))],
            [.. common.Select(record => new Snapshot<SharedRecord>(record, RecordFolder<SharedRecord>.Serialize(record), moment))]);
        foreach (var record in common)
            record.IsChanged = false;
        return now;
    }

    /// <param name="others">Already written down, and to be kept together with them; see <see cref="AtomicFiles"/>.</param>
    internal void Write(CharacterSnapshots then, params string[] others)
    {
        lock (writing)
        {
            // A deleted role doesn't come back. Nor does what a room couldn't write until the next one had written what came later.
            var known = then.Roles.Where(one => one.IsNewer && ReferenceEquals(Find(one.Of.Card.RoleId), one.Of)).ToArray();
            var common = then.Accounts.Where(one => one.IsNewer).ToArray();
            AtomicFiles.Replace(
            [
                .. others,
                .. known.Select(one => files.Write($"{one.Of.Card.RoleId}", one.Record)),
                .. common.Select(one => sharedFiles.Write(one.Of.Account, one.Record)),
            ]);
            foreach (var one in known)
                one.Of.Written = one.Moment;
            foreach (var one in common)
                one.Of.Written = one.Moment;
        }
    }

    void Add(RoleRecord role)
    {
        if (!shared.TryGetValue(role.Account, out var common))
            shared[role.Account] = common = sharedFiles.Load(role.Account) ?? new SharedRecord { Account = role.Account };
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

/// <summary>What belongs together, as it was at a moment.</summary>
sealed record CharacterSnapshots(Snapshot<RoleRecord>[] Roles, Snapshot<SharedRecord>[] Accounts)
{
    /// <summary>Each record as it was last.</summary>
    /// <param name="all">In their order.</param>
    public static CharacterSnapshots Latest(IEnumerable<CharacterSnapshots> all) => new(
        [.. all.SelectMany(one => one.Roles).Reverse().DistinctBy(one => one.Of.Card.RoleId)],
        [.. all.SelectMany(one => one.Accounts).Reverse().DistinctBy(one => one.Of.Account)]);
}

/// <summary>What a record was like at a moment.</summary>
sealed record Snapshot<T>(T Of, byte[] Record, long Moment) where T : RecordWithParts
{
    /// <summary>Nothing later is written down.</summary>
    public bool IsNewer => Moment > Of.Written;
}
