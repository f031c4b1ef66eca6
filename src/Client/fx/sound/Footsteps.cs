using Engine.Audio;

namespace Game;

/// <summary>The steps of one unit that runs: each is heard when a foot comes down, and sounds as the ground there does.</summary>
struct Footsteps
{
    /// <summary>The one that came down last, from 1; 0 when it stands.</summary>
    int foot;

    MapGround? groundConfig;

    /// <summary>Whether a foot has come down since the last frame. Each does so once in a run: at its beginning and in its middle.</summary>
    public bool Land(UnitSkinBase skin)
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
        groundConfig = map.GetGroundConfig(map.GetGroundUnderFeet(skin.Position));
        if (groundConfig != null)
            SoundManager.Instance.PlaySound(groundConfig.runSound, skin.SkinObj, 1);
    }

    public void Stop(UnitSkinBase? skin)
    {
        if (groundConfig != null)
            SoundManager.Instance.StopSound(groundConfig.runSound, skin?.SkinObj, StopMode.AllowFadeout);
        this = default;
    }
}
