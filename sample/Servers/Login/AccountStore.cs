using System.Security.Cryptography;

namespace Servers;

/// <summary>All accounts of a world.</summary>
public sealed class AccountStore(Database database)
{
    const int Rounds = 100_000;
    const int MaxNameLength = 24;
    const string Platform = "qv:";

    const string Kind = "accounts";

    readonly Records<Account> accounts = new(database, Kind);
    readonly Lock gate = new();

    /// <summary>As their owners have written them, by how others would. Capitals make no difference.</summary>
    readonly Dictionary<string, string> names = new Records<Account>(database, Kind).KeysEverUsed
        .DistinctBy(NameRules.Tidy, StringComparer.OrdinalIgnoreCase).ToDictionary(NameRules.Tidy, StringComparer.OrdinalIgnoreCase);

    /// <summary>Takes its time, in which others can log in, too.</summary>
    /// <returns>None when nobody has this name and this password.</returns>
    public Account? LogIn(string name, string password) =>
        Find(name) is { } known && new[] { NameRules.Compose(password), password }.Distinct() // Once it was kept as it was typed.
            .Any(one => CryptographicOperations.FixedTimeEquals(known.Hash, Hash(one, known.Salt))) ? known : null;

    /// <summary>
    /// Makes an account. Nobody can have the name of a damaged one: its roles would be theirs. It can only be repaired.
    /// </summary>
    /// <returns>None when somebody has the name.</returns>
    /// <exception cref="IOException">The disk refuses it.</exception>
    public Account? SignUp(string name, string password)
    {
        byte[] salt = RandomNumberGenerator.GetBytes(16);
        var made = new Account { Name = name, Salt = salt, Hash = Hash(NameRules.Compose(password), salt) };
        lock (gate)
        {
            if (accounts.Has(KnownName(name)))
                return null;
            accounts.Add(name, made);
            names[NameRules.Tidy(name)] = name;
            return made;
        }
    }

    /// <summary>Whether somebody can choose that name, which is the key of its record.</summary>
    public static bool IsValidName(string name) =>
        name.Length is > 0 and <= MaxNameLength && name.Trim() == name && !name.Any(char.IsControl)
            && !name.StartsWith(Platform, StringComparison.Ordinal);

    /// <returns>The name of an account that a platform vouches for. Nobody can choose it.</returns>
    public static string PlatformName(string name) => Platform + name;

    public Account? Find(string name)
    {
        lock (gate)
            return accounts.Load(KnownName(name));
    }

    string KnownName(string name) => accounts.Has(name) ? name : names.GetValueOrDefault(NameRules.Tidy(name), name);

    public void Save(Account account) => accounts.Save(account.Name, account);

    static byte[] Hash(string password, byte[] salt) =>
        Rfc2898DeriveBytes.Pbkdf2(password, salt, Rounds, HashAlgorithmName.SHA256, outputLength: 32);
}
