namespace Servers;

/// <summary>A player who can log in.</summary>
public sealed record Account
{
    public required string Name { get; init; }

    public required byte[] Salt { get; init; }

    /// <summary>The hash of salt and password. The password itself isn't saved.</summary>
    public required byte[] Hash { get; init; }

    /// <summary>How many times the password was hashed.</summary>
    public int HashRounds { get; init; } = AccountStore.HashRounds;

    /// <summary>The realm that was chosen last; 0 if there is none.</summary>
    public int Realm { get; set; }
}
