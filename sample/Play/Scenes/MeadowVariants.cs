using Game;
using Tovrin;

namespace Play.Scenes;

/// <summary>The meadow at noon.</summary>
public sealed class Noon : Meadow
{
    protected override day_night_type TimeOfDay => day_night_type.Day;
}

/// <summary>The meadow at night.</summary>
public sealed class Midnight : Meadow
{
    protected override day_night_type TimeOfDay => day_night_type.Night;
}

/// <summary>The meadow on a rainy day.</summary>
public sealed class Rain : Meadow
{
    protected override day_night_type TimeOfDay => day_night_type.Day;

    protected override WeatherData.WeatherTypeE Weather => WeatherData.WeatherTypeE.rain;
}

/// <summary>The meadow on a winter evening.</summary>
public sealed class Snowfall : Meadow
{
    protected override WeatherData.WeatherTypeE Weather => WeatherData.WeatherTypeE.snow;

    /// <summary>The ground is already covered with snow.</summary>
    protected override void Furnish(WorldMapManager map)
    {
        base.Furnish(map);
        WeatherManager.Instance.WeatherObj!.snowFadeSpeed = 0.01f; // despite its name, a duration in seconds
    }
}
