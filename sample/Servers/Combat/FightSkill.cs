namespace Servers;

/// <summary>How a kind of creature fights. Times are in seconds.</summary>
/// <param name="Reach">The range of an attack, from the edge of the creature's body.</param>
/// <param name="Slack">How much farther away the player may be when the attack lands.</param>
/// <param name="Every">The time between two attacks.</param>
/// <param name="Hits">The time from the start of an attack until it lands.</param>
/// <param name="Buff">The buff that its victims get; empty if there is none.</param>
/// <param name="Sight">How near players may come before it attacks. With 0, it only fights back.</param>
sealed record FightSkill(
    int Damage, float Reach = 0.8f, float Slack = 0.5f, double Every = 1.6, double Hits = 0.45, string Buff = "", float Sight = 0);
