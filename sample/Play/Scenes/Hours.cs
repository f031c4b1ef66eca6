using Game;
using Tovrin;

namespace Play.Scenes;

/// <summary>The same place at noon.</summary>
public sealed class Noon : Meadow
{
    protected override day_night_type Hour => day_night_type.Day;
}

/// <summary>The same place at night.</summary>
public sealed class Midnight : Meadow
{
    protected override day_night_type Hour => day_night_type.Night;
}

/// <summary>A wet day there.</summary>
public sealed class Rain : Meadow
{
    protected override day_night_type Hour => day_night_type.Day;

    protected override WeatherData.WeatherTypeE Weather => WeatherData.WeatherTypeE.rain;
}

/// <summary>A winter evening there.</summary>
public sealed class Snowfall : Meadow
{
    protected override WeatherData.WeatherTypeE Weather => WeatherData.WeatherTypeE.snow;

    /// <summary>It has snowed for a while.</summary>
    protected override void Furnish(WorldMapManager map)
    {
        base.Furnish(map);
        WeatherManager.Instance.WeatherObj!.snowFadeSpeed = 0.01f;
    }
}
