using Engine.Audio;

namespace Game;

/// <summary>The footsteps of a running unit. The sound depends on the ground.</summary>
struct Footsteps
{
    /// <summary>The foot that touched the ground last, 1 or 2; 0 while the unit stands.</summary>
    int foot;

    MapGround? groundConfig;

    /// <summary>Whether a foot has touched the ground since the last frame: at the start or in the middle of the animation.</summary>
    public bool TouchesGround(UnitSkinBase skin)
    {
        if (skin.WexaAnimRender is not { Progress: var progress })
            return false;
        int before = foot;
        foot = progress < 0.5f ? 1 : 2;
        return foot != before;
    }

    public void Play(UnitSkinBase skin)
    {
        if (GameApp.Instance.LevelManager?.WorldMap is not { } map)
            return;
        var ground = map.GetGroundConfig(map.GetGroundUnderFeet(skin.Position));
        if (ground?.runSound != groundConfig?.runSound)
            StopSound(skin);
        groundConfig = ground;
        if (groundConfig != null)
            SoundManager.Instance.PlaySound(groundConfig.runSound, skin.SkinObj, 1);
    }

    public void Stop(UnitSkinBase? skin)
    {
        StopSound(skin);
        this = default;
    }

    readonly void StopSound(UnitSkinBase? skin)
    {
        if (groundConfig != null)
            SoundManager.Instance.StopSound(groundConfig.runSound, skin?.SkinObj, StopMode.AllowFadeout);
    }
}
