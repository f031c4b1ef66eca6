namespace Servers;

/// <summary>What a buff does. Times are in seconds.</summary>
/// <param name="Seconds">0: it lasts.</param>
/// <param name="Row">Of the client's table, which says what is seen of it.</param>
/// <param name="Every">Pause between two times that it changes the health.</param>
/// <param name="Cause">For the one who dies of it.</param>
/// <param name="Strength">Blows are so many times as strong.</param>
/// <param name="Pain">So much of a blow is felt.</param>
sealed record BuffKind(int Row, double Seconds = 0, double Every = 0, int Health = 0, string Cause = "", float Strength = 1, float Pain = 1);
