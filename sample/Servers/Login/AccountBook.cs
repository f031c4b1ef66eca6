using System.Security.Cryptography;

namespace Servers;

/// <summary>All accounts, each in a file of its own.</summary>
public sealed class AccountBook(string folder)
{
    const int Rounds = 100_000;

    readonly RecordFolder<Account> accounts = new(folder);
    readonly Lock book = new();

    /// <summary>Who comes with a new name gets an account with it.</summary>
    /// <returns>None when the password is wrong, or the name or the password empty.</returns>
    public Account? LogIn(string name, string password)
    {
        if (name.Length == 0 || password.Length == 0)
            return null;
        lock (book)
        {
            if (accounts.Load(name) is { } known)
                return CryptographicOperations.FixedTimeEquals(known.Hash, Hash(password, known.Salt)) ? known : null;
            byte[] salt = RandomNumberGenerator.GetBytes(16);
            var made = new Account { Name = name, Salt = salt, Hash = Hash(password, salt) };
            accounts.Save(name, made);
            return made;
        }
    }

    public Account? Find(string name)
    {
        lock (book)
            return accounts.Load(name);
    }

    public void Save(Account account)
    {
        lock (book)
            accounts.Save(account.Name, account);
    }

    static byte[] Hash(string password, byte[] salt) =>
        Rfc2898DeriveBytes.Pbkdf2(password, salt, Rounds, HashAlgorithmName.SHA256, outputLength: 32);
}
