using Tovrin;

namespace Game;

/// <summary>A player who loses his mind sees the world in other colours, and in the dark what isn't there.</summary>
[ForScripts]
public sealed class LowSanityComponent : BaseComponent
{
    // Parts of all the sanity that he could have.
    const float LOW_SANITY_START = 0.8f;
    const float SHADOW_WATCHER_LEVEL_1 = 0.5f;
    const float SHADOW_WATCHER_LEVEL_2 = 0.3f;
    const float EYES_LEVEL_1 = 0.6f;
    const float EYES_LEVEL_2 = 0.2f;
    const float BEGIN_RED_TENTACLES = 0.15f;
    const float END_RED_TENTACLES = 0.175f;

    const int MostEyes = 6;

    float mSanity = 1;

    /// <summary>For scripts, which put them into the dark.</summary>
    public CreepyEye Eyes { get; } = new();

    /// <inheritdoc cref="Eyes"/>
    public ShadowWatcher ShadowWatchers { get; } = new();

    /// <summary>From 0 to 1.</summary>
    public float Sanity
    {
        get => mSanity;
        set
        {
            if (Screen is { } screen && value <= BEGIN_RED_TENTACLES && mSanity > BEGIN_RED_TENTACLES)
                screen.LowSanityEffect = true;
            else if (Screen is { } calmer && value >= END_RED_TENTACLES && mSanity < END_RED_TENTACLES)
                calmer.LowSanityEffect = false;
            if (value <= LOW_SANITY_START && UnitBase is { IsGhost: false })
                Weather.WeatherColorDamping = (LOW_SANITY_START - value) / LOW_SANITY_START;
            mSanity = value;
        }
    }

    /// <summary>How many shadows should watch him.</summary>
    public int MaxShadowWatcher => Sanity > SHADOW_WATCHER_LEVEL_1 ? 0 : Sanity > SHADOW_WATCHER_LEVEL_2 ? 1 : 2;

    /// <summary>How many eyes should stare at him.</summary>
    public int MaxEyeCount => Sanity > EYES_LEVEL_1 ? 0
        : Sanity < EYES_LEVEL_2 ? MostEyes
        : (int)((EYES_LEVEL_1 - Sanity) * 4 / (EYES_LEVEL_1 - EYES_LEVEL_2) + 2);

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
        mSanity = 1;
        Eyes.Destroy();
        ShadowWatchers.Destroy();
        Weather.WeatherColorDamping = 0;
        if (Screen is not { } screen)
            return;
        screen.DamageLevel = 0;
        screen.LowSanityEffect = false;
    }
}
