namespace Servers;

/// <summary>The designers' settings for the needs of players.</summary>
/// <param name="Health">The maximum health on the first level.</param>
/// <param name="HealthPerLevel">How much the maximum health grows with each level.</param>
/// <param name="HealthOfHungry">
/// Hunger doesn't reduce health below this, so that nobody starves while they are away from the keyboard.
/// </param>
/// <param name="Hunger">The maximum of the hunger value. Players are hungrier the lower it is.</param>
/// <param name="Mind">The maximum sanity.</param>
/// <param name="SecondsToHunger">How long it takes until the hunger value falls by one point.</param>
/// <param name="SecondsToCool">How long it takes until players are one degree nearer to the temperature of the air.</param>
/// <param name="SecondsToFear">How long it takes to lose a point of sanity in the dark, or to regain one in the light.</param>
/// <param name="SecondsToSuffer">How long it takes to lose a point of health from hunger or cold.</param>
/// <param name="Portals">Where players respawn.</param>
sealed record VitalsRules(
    int Health, int HealthPerLevel, int HealthOfHungry, int Hunger, int Mind, double SecondsToHunger, double SecondsToCool,
    double SecondsToFear, double SecondsToSuffer, int HealthAfterDeath, VitalsRules.Portal[] Portals)
{
    /// <summary>The temperature at which players are neither cold nor hot.</summary>
    public const int Pleasant = 30;

    public sealed record Portal(int X, int Z);
}
