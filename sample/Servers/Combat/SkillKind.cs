namespace Servers;

/// <summary>What a skill does; the client's table says how it is aimed.</summary>
/// <param name="Rests">Seconds until it can be used again.</param>
/// <param name="Animation">Of the player's figure.</param>
/// <param name="Sounds">The state of the figure by which its client finds what is heard.</param>
/// <param name="Casts">Seconds until it works; whoever walks meanwhile, or is hurt, has to begin anew. Clients know them, too.</param>
/// <param name="Damage">To each who is hit.</param>
/// <param name="Reach">Who is farther away isn't hit, whatever the client says.</param>
/// <param name="Health">Given back to the player.</param>
/// <param name="Buff">That the player gets; empty: none.</param>
sealed record SkillKind(
    double Rests, string Animation, string Sounds, double Casts = 0, int Damage = 0, float Reach = 0, int Health = 0, string Buff = "");
