namespace Servers;

/// <summary>A name that is compared with thousands of others. The comparable forms are only computed once.</summary>
sealed class ComparedName(string name)
{
    /// <summary>See <see cref="NameRules.Tidy"/>.</summary>
    public string Tidy { get; } = NameRules.Tidy(name);

    string Plain => field ??= NameRules.Plain(Tidy);

    string PlainSmall => field ??= NameRules.Plain(Tidy.ToLowerInvariant());

    /// <summary>Whether both are the same name, ignoring case.</summary>
    public bool IsSame(ComparedName other) => Tidy.Equals(other.Tidy, StringComparison.OrdinalIgnoreCase);

    /// <summary>Whether players could confuse the two names.</summary>
    public bool LooksLike(ComparedName other) => Plain == other.Plain || PlainSmall == other.PlainSmall;
}
