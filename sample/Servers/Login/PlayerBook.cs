using Tovrin;

namespace Servers;

/// <summary>All roles of a realm, each in a file of its own. The lobby and the game servers share it.</summary>
public sealed class PlayerBook
{
    const ulong FirstRole = 7001;

    /// <summary>Everybody in a room gets the cards of all others.</summary>
    const int LongestName = 40;
    const int LargestCard = 1000;

    readonly RecordFolder<RoleRecord> files;
    readonly SortedDictionary<ulong, RoleRecord> roles = [];
    readonly Lock book = new();

    /// <summary>Never given out again: clients remember others by it.</summary>
    ulong last;

    public PlayerBook(string folder)
    {
        files = new RecordFolder<RoleRecord>(folder);
        last = files.NamesEverUsed.Select(name => ulong.TryParse(name, out ulong role) ? role : 0).Append(FirstRole - 1).Max();
        foreach (string name in files.Names)
        {
            if (files.Load(name) is not { } role)
                continue;
            if (role.Card.RoleId.ToString() == name)
                roles.Add(role.Card.RoleId, role);
            else
                Console.Error.WriteLine($"The record \"{name}\" is that of role {role.Card.RoleId}, and passed over");
        }
    }

    public RoleRecord? Find(ulong role)
    {
        lock (book)
            return roles.GetValueOrDefault(role);
    }

    public RoleRecord? Find(string name)
    {
        lock (book)
            return roles.Values.FirstOrDefault(role => role.Card.Name == name);
    }

    /// <summary>In the order in which they were made.</summary>
    public IReadOnlyList<RoleRecord> RolesOf(string account)
    {
        lock (book)
            return [.. roles.Values.Where(role => role.Account == account)];
    }

    /// <returns>The role with its new id; none when the name is taken, or the card not proper.</returns>
    public RoleRecord? Create(string account, Role_Base_Info card, string room = Realm.FirstRoom)
    {
        lock (book)
        {
            if (!IsProper(card) || roles.Values.Any(role => role.Card.Name == card.Name))
                return null;
            var made = new RoleRecord { Account = account, Card = card.Clone(), Room = room };
            made.Card.RoleId = ++last;
            made.Card.Level = Math.Max(1, card.Level);
            roles.Add(made.Card.RoleId, made);
            Save(made);
            return made;
        }
    }

    public bool Delete(string account, ulong role)
    {
        lock (book)
        {
            if (Find(role)?.Account != account)
                return false;
            files.Delete(role.ToString());
            return roles.Remove(role);
        }
    }

    public void Save(RoleRecord role) => Save([role]);

    /// <param name="other">Already written down, and to be kept together with them; see <see cref="Together"/>.</param>
    internal void Save(IEnumerable<RoleRecord> changed, string? other = null)
    {
        lock (book)
        {
            // A deleted role doesn't come back.
            var known = changed.Where(role => ReferenceEquals(roles.GetValueOrDefault(role.Card.RoleId), role));
            Together.Replace([.. other == null ? [] : new[] { other }, .. known.Select(role => files.Write($"{role.Card.RoleId}", role))]);
        }
    }

    static bool IsProper(Role_Base_Info card) => !string.IsNullOrWhiteSpace(card.Name) && !card.Name.Any(char.IsControl) && !Words.AreIn(card.Name)
        && card.Name.Length <= LongestName && card.CalculateSize() <= LargestCard;
}
