using Tovrin;

namespace Servers;

/// <summary>All roles of a realm, each in a file of its own. The lobby and the game servers share it.</summary>
public sealed class PlayerBook
{
    const ulong FirstRole = 7001;

    readonly RecordFolder<RoleRecord> files;
    readonly SortedDictionary<ulong, RoleRecord> roles = [];
    readonly Lock book = new();

    public PlayerBook(string folder)
    {
        files = new RecordFolder<RoleRecord>(folder);
        foreach (var role in files.LoadAll())
            roles.Add(role.Card.RoleId, role);
    }

    public RoleRecord? Find(ulong role)
    {
        lock (book)
            return roles.GetValueOrDefault(role);
    }

    /// <summary>In the order in which they were made.</summary>
    public IReadOnlyList<RoleRecord> RolesOf(string account)
    {
        lock (book)
            return [.. roles.Values.Where(role => role.Account == account)];
    }

    /// <returns>The role with its new id; none when the name is taken or empty.</returns>
    public RoleRecord? Create(string account, Role_Base_Info card, string room = Realm.FirstRoom)
    {
        lock (book)
        {
            if (card.Name.Length == 0 || roles.Values.Any(role => role.Card.Name == card.Name))
                return null;
            var made = new RoleRecord { Account = account, Card = card.Clone(), Room = room };
            made.Card.RoleId = roles.Count == 0 ? FirstRole : roles.Keys.Last() + 1;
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

    public void Save(RoleRecord role)
    {
        lock (book)
        {
            // The number of a deleted role may be another player's by now.
            if (ReferenceEquals(roles.GetValueOrDefault(role.Card.RoleId), role))
                files.Save(role.Card.RoleId.ToString(), role);
        }
    }
}
