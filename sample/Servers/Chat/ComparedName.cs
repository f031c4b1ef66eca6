namespace Servers;

/// <summary>A name that is compared with thousands of others. What that takes is worked out once: all others would wait for it.</summary>
sealed class ComparedName(string name)
{
    /// <summary>See <see cref="NameRules.Tidy"/>.</summary>
    public string Tidy { get; } = NameRules.Tidy(name);

    string Plain => field ??= NameRules.Plain(Tidy);

    string PlainSmall => field ??= NameRules.Plain(Tidy.ToLowerInvariant());

    /// <summary>Whether both are one name. Who writes it doesn't always know its capitals.</summary>
    public bool IsSame(ComparedName other) => Tidy.Equals(other.Tidy, StringComparison.OrdinalIgnoreCase);

    /// <summary>Whether somebody could take one name for the other. Capitals make no difference.</summary>
    public bool LooksLike(ComparedName other) => Plain == other.Plain || PlainSmall == other.PlainSmall;
}
