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
