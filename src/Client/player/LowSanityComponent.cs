using Tovrin;

namespace Game;

/// <summary>A player with low sanity sees the world in other colors, and shadows and eyes in the dark.</summary>
[ForScripts]
public sealed class LowSanityComponent : BaseComponent
{
    // Fractions of the maximum sanity at which the effects start or change.
    const float LowSanityStart = 0.8f;
    const float ShadowWatcherLevel1 = 0.5f;
    const float ShadowWatcherLevel2 = 0.3f;
    const float EyesLevel1 = 0.6f;
    const float EyesLevel2 = 0.2f;
    const float BeginRedTentacles = 0.15f;
    const float EndRedTentacles = 0.175f;

    const int MaxEyes = 6;

    float sanity = 1;

    /// <summary>Scripts decide where they appear in the dark.</summary>
    public CreepyEye Eyes { get; } = new();

    /// <inheritdoc cref="Eyes"/>
    public ShadowWatcher ShadowWatchers { get; } = new();

    /// <summary>From 0 to 1.</summary>
    public float Sanity
    {
        get => sanity;
        set
        {
            if (value <= BeginRedTentacles && sanity > BeginRedTentacles)
                Screen?.LowSanityEffect = true;
            else if (value >= EndRedTentacles && sanity < EndRedTentacles)
                Screen?.LowSanityEffect = false;
            if (UnitBase is { IsGhost: false })
                Weather.WeatherColorDamping = Math.Max(0, (LowSanityStart - value) / LowSanityStart);
            sanity = value;
        }
    }

    /// <summary>The number of shadows that watch the player.</summary>
    public int MaxShadowWatcher => Sanity > ShadowWatcherLevel1 ? 0 : Sanity > ShadowWatcherLevel2 ? 1 : 2;

    /// <summary>The number of eyes that stare at the player.</summary>
    public int MaxEyeCount => Sanity > EyesLevel1 ? 0
        : Sanity < EyesLevel2 ? MaxEyes
        : (int)((EyesLevel1 - Sanity) * 4 / (EyesLevel1 - EyesLevel2) + 2);

    public bool IsNight => Weather.DayType == day_night_type.Night;

    static WeatherData Weather => GameApp.Instance.GameData.CurLevelData.weatherData;

    static CameraEffect? Screen => GameApp.Instance.LevelManager?.CameraCtrl?.CameraEffect;

    public override void Update()
    {
        if (UnitBase is { Data: not null } unit)
            Sanity = unit.Sanity;
    }

    public override void Destroy()
    {
        base.Destroy();
        sanity = 1;
        Eyes.Destroy();
        ShadowWatchers.Destroy();
        Weather.WeatherColorDamping = 0;
        if (Screen is not { } screen)
            return;
        screen.DamageLevel = 0;
        screen.LowSanityEffect = false;
    }
}
