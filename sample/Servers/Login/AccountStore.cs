using System.Security.Cryptography;

namespace Servers;

/// <summary>All accounts of a world.</summary>
public sealed class AccountStore(Database database)
{
    /// <summary>Makes stolen passwords hard to guess.</summary>
    internal const int HashRounds = 100_000;

    const int MaxNameLength = 24;
    const string Kind = "accounts";

    /// <summary>The names of accounts from a platform begin with this.</summary>
    const string PlatformPrefix = "qv:";

    readonly Records<Account> accounts = new(database, Kind);

    /// <summary>By tidy name, ignoring case: the name as it was written at sign-up. Players can log in with either.</summary>
    readonly Dictionary<string, string> names = new Records<Account>(database, Kind).KeysEverUsed
        .DistinctBy(NameRules.Tidy, StringComparer.OrdinalIgnoreCase).ToDictionary(NameRules.Tidy, StringComparer.OrdinalIgnoreCase);

    public Database Database => database;

    /// <summary>Checks a name and a password, which takes a moment.</summary>
    /// <returns>Null if name or password are wrong.</returns>
    public Account? LogIn(string name, string password) =>
        // Old accounts have the hash of the password as typed.
        Find(name) is { } account && new[] { NameRules.Compose(password), password }.Distinct()
            .Any(candidate => CryptographicOperations.FixedTimeEquals(account.Hash, Hash(candidate, account.Salt, account.HashRounds))) ? account : null;

    /// <summary>Creates an account. The name of a damaged account stays taken, or its characters would belong to the new one.</summary>
    /// <returns>Null if the name is taken.</returns>
    public Account? SignUp(string name, string password) => SignUp(name, password, HashRounds);

    internal Account? SignUp(string name, string password, int hashRounds)
    {
        byte[] salt = RandomNumberGenerator.GetBytes(16);
        var account = new Account
        {
            Name = name, Salt = salt, HashRounds = hashRounds, Hash = Hash(NameRules.Compose(password), salt, hashRounds),
        };
        return database.Run(() =>
        {
            if (accounts.Has(KnownName(name)))
                return null;
            names[NameRules.Tidy(name)] = name;
            Save(account);
            return account;
        });
    }

    /// <summary>Whether players can choose this name.</summary>
    public static bool IsValidName(string name) =>
        name.Length is > 0 and <= MaxNameLength && name.Trim() == name && !name.Any(char.IsControl)
            && !name.StartsWith(PlatformPrefix, StringComparison.Ordinal);

    /// <returns>The account name of a player who logs in through a platform. Other players can't choose such names.</returns>
    public static string PlatformName(string name) => PlatformPrefix + name;

    public Account? Find(string name) => database.Run(() => accounts.Load(KnownName(name)));

    public void Save(Account account) => accounts.Save(account.Name, account);

    /// <returns>The name as it was written at sign-up.</returns>
    string KnownName(string name) => accounts.Has(name) ? name : names.GetValueOrDefault(NameRules.Tidy(name), name);

    static byte[] Hash(string password, byte[] salt, int rounds) =>
        Rfc2898DeriveBytes.Pbkdf2(password, salt, rounds, HashAlgorithmName.SHA256, outputLength: 32);
}
