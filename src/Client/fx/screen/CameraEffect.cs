using System.Numerics;
using Engine.Scenes;
using Tovrin;

namespace Game;

/// <summary>Shows the player's condition over the picture of the world: cold, heat, hunger, hits.</summary>
[ForScripts]
public sealed class CameraEffect : Component
{
    /// <summary>The scale at which the templates fill the screen.</summary>
    public static readonly Vector3 DEFAULT_ALL_SCRREN_EFFECT_SCALE = new(0.07f, 0.075f, 0.07f);

    const string SandStorm = "1118";
    const string LowSanity = "1018";
    const string Burn = "1004";
    const string Cold = "1020";
    const string Hot = "1021";
    const string Hit = "1089";
    const string Suffering = "1088";
    const string ScreenMask = "1087";
    const string Celebration = "celebrate";
    const float SecondsOfBurning = 3;

    readonly Dictionary<string, EffectAllScreen> shown = [];
    readonly Dictionary<string, CameraEffectStep> effects = [];
    readonly MaskFlowEffect mainEffect = new() { FlowSpeed = 0.02f, FlowSize = 0.05f };
    CameraEffectStep? mainStep;
    float sandStormLevel;
    int coldLevel;
    bool bKeepHurtEffect;
    bool bHungryEffect;

    /// <summary>From 0 to 1.</summary>
    public float SandStormLevel
    {
        get => sandStormLevel;
        set
        {
            sandStormLevel = Math.Clamp(value, 0, 1);
            SandStormEffect = sandStormLevel > 0;
        }
    }

    public bool SandStormEffect { set => Switch(SandStorm, value); }

    public bool LowSanityEffect
    {
        set
        {
            Switch(LowSanity, value);
            GameEvents.FUIMsg_OnLowSanityEffectChange.Raise(value);
        }
    }

    /// <summary>Ends after some seconds. Each burn restarts it.</summary>
    public bool BurnHurtEffect
    {
        set
        {
            Switch(Burn, false);
            Switch(Burn, value);
            if (value)
                shown[Burn].SetLifeTime(SecondsOfBurning);
        }
    }

    public bool ColdEffect
    {
        set
        {
            if (value && !shown.ContainsKey(Cold))
                Show<ColdEffect>(Cold).SetHeavyStretch(coldLevel);
            else if (!value)
                Switch(Cold, false);
            KeepHurtEffect = value || shown.ContainsKey(Hot);
            GameEvents.FUIMsg_OnColdStateChange.Raise(value);
        }
    }

    /// <summary>How far the ice at the edges grows into the picture; 0 for ice only at the edges.</summary>
    public int HeavyColdLevel
    {
        set
        {
            if (value == coldLevel)
                return;
            coldLevel = value;
            if (shown.GetValueOrDefault(Cold) is ColdEffect ice)
                ice.SetHeavyStretch(value);
        }
    }

    public bool HotEffect
    {
        set
        {
            Switch(Hot, value);
            KeepHurtEffect = value || shown.ContainsKey(Cold);
            GameEvents.FUIMsg_OnHotStateChange.Raise(value);
        }
    }

    /// <summary>Shows that the player was hit, unless they already suffer from hunger, cold or heat.</summary>
    public bool AttackHurtEffect
    {
        set
        {
            if (!value || shown.ContainsKey(Suffering))
                return;
            if (shown.TryGetValue(Hit, out var hit))
                hit.EffectGameObjectRoot?.GetInChildren<ParticleSystem>()?.Play();
            else
                Show<EffectAllScreen>(Hit);
            GameEvents.FUIMsg_OnAttackHurtEffectChange.Raise(true);
        }
    }

    public bool HungryEffect
    {
        get => bHungryEffect;
        set
        {
            bHungryEffect = value;
            Switch(Suffering, bHungryEffect || bKeepHurtEffect);
        }
    }

    /// <summary>The player suffers from cold or heat.</summary>
    public bool KeepHurtEffect
    {
        get => bKeepHurtEffect;
        set
        {
            bKeepHurtEffect = value;
            Switch(Suffering, bHungryEffect || bKeepHurtEffect);
        }
    }

    public bool ScreenMaskEffect { set => Switch(ScreenMask, value); }

    public bool HomeLevelupEffect
    {
        get => shown.ContainsKey(Celebration);
        set => Switch(Celebration, value);
    }

    // The element of the player's weapon.
    public bool WeaponFire { set => SwitchWithColors("1114", value, season_type.Summer); }

    public bool WeaponSnow { set => SwitchWithColors("1115", value, season_type.Winter); }

    public bool WeaponPlant { set => Switch("1116", value); }

    public bool WeaponThunder { set => Switch("1117", value); }

    public bool WeaponLight { set => Switch("1119", value); }

    public bool WeaponDark { set => Switch("1120", value); }

    /// <summary>0 shows the world in gray, as ghosts see it.</summary>
    public float Saturation
    {
        set
        {
            mainEffect.Saturation = value;
            SwitchMainEffect();
        }
    }

    /// <summary>How dark the edges are, from 0 to 1.</summary>
    public float DamageLevel
    {
        set
        {
            mainEffect.DamageLevel = value;
            SwitchMainEffect();
        }
    }

    /// <summary>For scripts: adds an effect that changes the whole picture. If the key is in use, its old effect starts over.</summary>
    public void AddEffect(string key, CameraEffectBase effect)
    {
        if (!effects.TryGetValue(key, out var step))
            (effects[key] = step = Object.Add<CameraEffectStep>()).Effect = effect;
        step.Effect!.Reset();
    }

    public void RemoveEffect(string key)
    {
        if (effects.Remove(key, out var step))
            step.Destroy();
    }

    protected override void OnStart() => ScreenMaskEffect = true;

    protected override void OnFrame()
    {
        foreach (var (key, step) in effects)
        {
            if (step.Effect!.CheckFinish())
                RemoveEffect(key);
        }
    }

    protected override void OnDestroy()
    {
        foreach (string key in effects.Keys)
            RemoveEffect(key);
        mainStep?.Destroy();
        foreach (var effect in shown.Values)
            effect.Destroy();
    }

    /// <summary>Enables the effect only if it changes anything, because it processes the whole picture.</summary>
    void SwitchMainEffect()
    {
        bool changes = mainEffect is not { Saturation: 1, DamageLevel: <= 0 };
        if (changes && mainStep is not { Alive: true })
            (mainStep = Object.Add<CameraEffectStep>()).Effect = mainEffect;
        if (mainStep != null)
            mainStep.Enabled = changes;
    }

    void Switch(string template, bool on)
    {
        if (on && !shown.ContainsKey(template))
            Show<EffectAllScreen>(template);
        else if (!on && shown.Remove(template, out var effect))
            effect.Destroy();
    }

    /// <summary>Switches an effect, and gives the world the colors of a season while the effect is on.</summary>
    void SwitchWithColors(string template, bool on, season_type season)
    {
        if (on == shown.ContainsKey(template))
            return;
        Switch(template, on);
        var sky = WeatherManager.Instance.WeatherObj;
        var timeOfDay = sky is { HomeWeather: WeatherData.HomeWeatherType.night } ? day_night_type.Night : day_night_type.Day;
        GameApp.Instance.GameData.CurLevelData.overrideColorCube = on ? sky?.GetWeatherCube(season, timeOfDay) : null;
    }

    T Show<T>(string template) where T : EffectAllScreen, new()
    {
        var effect = GameApp.Instance.EffectManager.CreateEffect<T>(null, template);
        shown[template] = effect;
        effect.SetScale(DEFAULT_ALL_SCRREN_EFFECT_SCALE).Start();
        return effect;
    }
}
