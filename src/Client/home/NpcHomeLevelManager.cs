namespace Game;

/// <summary>The home of somebody who is no player: an open world like others, with the weather of homes.</summary>
[ForScripts]
public sealed class NpcHomeLevelManager : SandBoxLevelManager
{
    protected override string WeatherPrefab => HomeLevelManager.Weather;
}
