namespace Servers;

/// <summary>The effects of a buff. Times are in seconds.</summary>
/// <param name="Seconds">0 if it has no end.</param>
/// <param name="Row">The id in the client's table of buffs.</param>
/// <param name="Every">The interval at which <paramref name="Health"/> is added to the player's health; 0 if it never is.</param>
/// <param name="Cause">The cause of death, if the player dies of it.</param>
/// <param name="Strength">A factor for the damage that the player does.</param>
/// <param name="Pain">A factor for the damage that the player takes.</param>
sealed record BuffKind(int Row, double Seconds = 0, double Every = 0, int Health = 0, string Cause = "", float Strength = 1, float Pain = 1);
