namespace Servers;

/// <summary>The effects of a skill. The client's table defines how players aim it.</summary>
/// <param name="Id">The id in the client's table.</param>
/// <param name="Rests">The cooldown in seconds.</param>
/// <param name="Animation">The animation of the player.</param>
/// <param name="Sounds">The animation state whose sounds clients play while they show <paramref name="Animation"/>.</param>
/// <param name="Casts">The cast time in seconds. Walking interrupts it.</param>
/// <param name="Damage">The damage to each target.</param>
/// <param name="Reach">The range, which the server checks.</param>
/// <param name="Health">How much the player is healed.</param>
/// <param name="Buff">The buff that the player gets; empty if there is none.</param>
sealed record SkillKind(
    int Id, double Rests, string Animation, string Sounds, double Casts = 0, int Damage = 0, float Reach = 0, int Health = 0, string Buff = "")
{
    /// <summary>By name.</summary>
    public static Dictionary<string, SkillKind> All { get; } = Json.Table<Dictionary<string, SkillKind>>("skills");
}
