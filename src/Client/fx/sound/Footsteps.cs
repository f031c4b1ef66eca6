using Engine.Audio;

namespace Game;

/// <summary>The steps of one unit, which sound as the ground under it does.</summary>
struct Footsteps
{
    /// <summary>The ground whose steps are heard.</summary>
    MapGround? groundConfig;

    public void Play(UnitSkinBase skin)
    {
        if (GameApp.Instance.LevelManager?.WorldMap is not { } map)
            return;
        var ground = map.GetGroundConfig(map.GetGroundUnderFeet(skin.Position));
        if (ground != groundConfig)
            Stop(skin);
        groundConfig = ground;
        if (ground != null && !SoundManager.Instance.BPlaying(skin.SkinObj, ground.runSound))
            SoundManager.Instance.PlaySound(ground.runSound, skin.SkinObj, 1);
    }

    public void Stop(UnitSkinBase? skin)
    {
        if (groundConfig != null)
            SoundManager.Instance.StopSound(groundConfig.runSound, skin?.SkinObj, StopMode.AllowFadeout);
        groundConfig = null;
    }
}
