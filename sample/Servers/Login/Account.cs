namespace Servers;

/// <summary>Somebody who may log in.</summary>
public sealed record Account
{
    public required string Name { get; init; }

    /// <summary>Makes equal passwords look different.</summary>
    public required byte[] Salt { get; init; }

    /// <summary>What salt and password give; the password itself is kept nowhere.</summary>
    public required byte[] Hash { get; init; }

    /// <summary>The realm chosen last; 0: none yet.</summary>
    public int Realm { get; set; }
}
