namespace Game;

/// <summary>The home of an NPC: an ordinary level, but with the weather of homes.</summary>
[ForScripts]
public sealed class NpcHomeLevelManager : SandBoxLevelManager
{
    protected override string WeatherPrefab => HomeLevelManager.Weather;
}
