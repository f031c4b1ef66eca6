using System.Numerics;
using Engine.Assets;
using Engine.Scenes;
using Tovrin;

namespace Game;

// The particles around the player.
public sealed partial class WeatherObjCtrl
{
    const int Sunshine = 10100;

    /// <summary>The offset from the player to the source of rain and snow.</summary>
    static readonly Vector3 overhead = new(0, 11, 0);

    readonly List<EffectWithoutOwner> effectWithoutOwners = [];
    ParticleSystem? rain;
    ParticleSystem? drops;
    ParticleSystem? wind;
    ParticleSystem? snow;
    ParticleSystem? fireflies;

    /// <summary>For scripts: shows a sunbeam at a position in a home, as long as its weather is sunny.</summary>
    public void CreateHomeSunnyPrefab(Vector3 position)
    {
        if (DBManager.Getinstance().GetRescli_effect(Sunshine) is not { } row)
            return;
        var effect = GameApp.Instance.EffectManager.CreateEffect<EffectWithoutOwner>(row);
        effect.Position = position;
        effect.SetLifeTime(row.LifeTime).Start();
        effectWithoutOwners.Add(effect);
    }

    public void ClearHomeSunnyPrefab()
    {
        effectWithoutOwners.ForEach(static effect => effect.Destroy());
        effectWithoutOwners.Clear();
    }

    void MakeParticles()
    {
        rain = Make(RainParticlePrefab);
        drops = Make(WetParticlePrefab);
        wind = Make(WindParticlePrefab);
        snow = Make(SnowParticlePrefab);
        fireflies = Transform.FindTree("Fireflies")?.Object.Get<ParticleSystem>();

        ParticleSystem? Make(ObjectTemplate? template) => template?.Instantiate(Transform).GetInChildren<ParticleSystem>();
    }

    void UpdateParticles(Vector3 player)
    {
        bool rains = !Indoors && Data.WeatherType == WeatherData.WeatherTypeE.rain;
        EnablePartical(rain, player + overhead, rains && !Underground);
        EnablePartical(drops, player + overhead, rains && Underground);

        // Wind in the rain would look like scratches.
        EnablePartical(wind, player + Vector3.UnitY, Data.BWind && !rains && !Indoors && !Underground);
        EnablePartical(snow, player + overhead, !Indoors && Data.WeatherType == WeatherData.WeatherTypeE.snow);
        bool dark = !Indoors && Data.DayType is (day_night_type.Dusk or day_night_type.Night);
        EnablePartical(fireflies, player + Vector3.UnitY, dark && Data.WeatherType == WeatherData.WeatherTypeE.fine);
    }

    /// <summary>Rain and snow stop sandstorms.</summary>
    void UpdateSandStorm()
    {
        float strength = Data.WeatherType is WeatherData.WeatherTypeE.rain or WeatherData.WeatherTypeE.snow ? 0 : Data.sandstormlevel;
        var camera = GameApp.Instance.LevelManager?.CameraCtrl;

        // Each room of a dungeon has a new camera effect, which starts without a sandstorm.
        float shown = camera?.Camera?.Object.Get<CameraEffect>()?.SandStormLevel ?? 0;
        if (strength != shown && camera?.CameraEffect is { } screen)
            screen.SandStormLevel = strength;
    }

    /// <summary>Keeps rain and snow in front of the camera while it turns.</summary>
    void UpdateParticleRotation()
    {
        if (Data.WeatherType == WeatherData.WeatherTypeE.fine || Camera.Main is not { } camera)
            return;
        Transform.EulerAngles = Transform.EulerAngles with { Y = camera.Transform.EulerAngles.Y };
    }

    /// <summary>Moves a particle system, and starts or stops it. Existing particles finish normally.</summary>
    static void EnablePartical(ParticleSystem? particles, Vector3 position, bool enable)
    {
        if (particles == null)
            return;
        particles.Transform.Position = position;
        particles.Emission = enable;
    }
}
