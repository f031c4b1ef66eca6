/*
 * Keeps accounts and their roles as records in two folders, and holds the passes that let a role
 * onto a game server. An account lists the ids of its roles; each role is a record named by its
 * id. Each public method takes the same lock, so that a check and the writes after it can't mix
 * with another call. Passes live in memory only: IssuePass must come before Admit in the same run.
 */
using Tovrin;

namespace Servers;

/// <summary>All accounts and roles. The lobby and the game server share it.</summary>
public sealed class PlayerBook
{
    readonly RecordFolder<Account> accounts;
    readonly RecordFolder<RoleRecord> roles;
    readonly Dictionary<ulong, string> passes = [];
    readonly Lock book = new();

    public PlayerBook(string folder)
    {
        accounts = new RecordFolder<Account>(Path.Combine(folder, "accounts"));
        roles = new RecordFolder<RoleRecord>(Path.Combine(folder, "roles"));
    }

    public IReadOnlyList<RoleRecord> RolesOf(string account)
    {
        lock (book)
            return [.. AccountOf(account).Roles.Select(id => roles.Load(id.ToString())).OfType<RoleRecord>()];
    }

    /// <returns>The role with its new id; none when the name is taken or empty.</returns>
    public RoleRecord? Create(string account, Role_Base_Info card)
    {
        lock (book)
        {
            var taken = roles.Names.Select(name => roles.Load(name)!).ToArray();
            if (card.Name.Length == 0 || taken.Any(role => role.Card.Name == card.Name))
                return null;
            // The clone lets the id and level be set without changing the caller's card.
            var made = new RoleRecord { Account = account, Card = card.Clone() };
            // Ids count up from the highest one in use: the first role gets 7001, and after 7001
            // and 7005 comes 7006.
            made.Card.RoleId = taken.Select(role => role.Card.RoleId).DefaultIfEmpty(7000ul).Max() + 1;
            made.Card.Level = Math.Max(1, card.Level);
            roles.Save(made.Card.RoleId.ToString(), made);
            var owner = AccountOf(account);
            owner.Roles.Add(made.Card.RoleId);
            accounts.Save(account, owner);
            return made;
        }
    }

    public bool Delete(string account, ulong role)
    {
        lock (book)
        {
            var owner = AccountOf(account);
            if (!owner.Roles.Remove(role))
                return false;
            // The account goes first: a failure between the two writes leaves an unlisted record,
            // not a listed id without a record.
            accounts.Save(account, owner);
            roles.Delete(role.ToString());
            return true;
        }
    }

    public void Save(RoleRecord role)
    {
        lock (book)
            roles.Save(role.Card.RoleId.ToString(), role);
    }

    /// <summary>Lets a role onto a game server; the pass stays good, so that a lost line can be taken up again.</summary>
    public string IssuePass(ulong role)
    {
        lock (book)
        {
            if (!passes.TryGetValue(role, out string? pass))
                passes.Add(role, pass = Guid.NewGuid().ToString("N"));
            return pass;
        }
    }

    public RoleRecord? Admit(ulong role, string pass)
    {
        lock (book)
            return passes.TryGetValue(role, out string? issued) && issued == pass ? roles.Load(role.ToString()) : null;
    }

    /// <summary>
    /// An unknown account counts as an empty one; it is written only when Create saves it.
    /// </summary>
    Account AccountOf(string account) => accounts.Load(account) ?? new Account();
}
