using Clientsave;
using Engine.Ui;

namespace Game;

/// <summary>The zoom of the minimap. The server saves it.</summary>
public partial class MiniMapGenerator
{
    const float MinScale = 1;
    const float MaxScale = 5;
    const float ZoomStep = 1;
    const int DefaultSavedScale = 300;
    const float SecondsToZoom = 0.1f;

    float scale;

    /// <summary>The setter takes a zoom level from 1 to 5. The getter returns a value that doesn't depend on the size of the map.</summary>
    public virtual float Scale
    {
        get => scale * 8 / m_tilehight;
        set
        {
            if (value is not (>= MinScale and <= MaxScale))
                return;
            scale = value;
            GameEvents.LevelMsg_OnChangeMinimapScale.Raise(Scale);
        }
    }

    public virtual float GetScale() => scale;

    /// <param name="value">In the unit in which <see cref="Scale"/> is read.</param>
    public void SetScale(float value) => Scale = value / 8 * m_tilehight;

    /// <summary>Sets the zoom level. Invalid levels are ignored.</summary>
    public void TweenSetScale(float value) => Scale = value;

    public void ZoomIn() => Tween(scale + ZoomStep);

    public void ZoomOut() => Tween(scale - ZoomStep);

    /// <summary>Rounds to the nearest level, and sends it to the server.</summary>
    public virtual void ValidateScale(bool anim)
    {
        float nearest = scale is < MinScale or > MaxScale
            ? MaxScale
            : MathF.Floor((scale - MinScale) / ZoomStep + 0.5f) * ZoomStep + MinScale;
        if (anim)
            Tween(nearest);
        else
            Scale = nearest;
        GameApp.Instance.GameData.SettingData.Change<MinimapSettings>(saved => saved.Scale = (int)(nearest * 100));
    }

    /// <summary>Reads the saved zoom. Called again if the server sends the settings after the map was created.</summary>
    void LoadScale()
    {
        var settings = GameApp.Instance.GameData.SettingData;
        if (settings.Get<MinimapSettings>() is not { Scale: > 0 })
            settings.Change<MinimapSettings>(static saved => saved.Scale = saved.Scale == 0 ? DefaultSavedScale : saved.Scale);
        scale = settings.Get<MinimapSettings>()!.Scale / 100f;
        GameEvents.LevelMsg_OnChangeMinimapScale.Raise(Scale);
    }

    void Tween(float to) => GTween.To(scale, to, SecondsToZoom).OnUpdate(tween => TweenSetScale(tween.Value));
}
