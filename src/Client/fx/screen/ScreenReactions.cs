using Tovrin;

namespace Game;

public sealed partial class GTovrinProtocolImpl
{
    /// <summary>Degrees above which it is hot. If the player has a temperature for overheating, it is hot from some degrees below that.</summary>
    const int Heat = 65;
    const int BeforeOverheating = 5;

    /// <summary>Degrees up to which it is cold. Below 0, the ice grows by a level every time the temperature falls by as much.</summary>
    const float Cold = 5;

    protected override void ON_Server_Temperature_Ntf(Server_Temperature_Ntf message)
    {
        GameApp.Instance.GameData.CurLevelData.temperature = message.WorldTemperature;
        if (GameApp.Instance.UnitManager.Self is not { Alive: true } player)
            return;
        player.Data.Prop[ValueType.PropTemperature] = message.PlayerTemperature / 100;
        int overheatingDegrees = player.Data.Prop[ValueType.PropOverHeattemp];
        float degrees = message.PlayerTemperature / 100f;
        if (degrees > (overheatingDegrees == 0 ? Heat : overheatingDegrees - BeforeOverheating))
            changeCameraEffect(hotEffect: 1, coldEffect: 0, heavyColdLevel: 0);
        else if (degrees != 0)
            changeCameraEffect(0, degrees <= Cold ? 1 : 0, degrees < 0 ? (int)MathF.Ceiling(-degrees / Cold) : 0);
    }

    /// <summary>Heat and cold both show the effect for suffering. So the old state must be switched off before the new one is switched on.</summary>
    void changeCameraEffect(int hotEffect, int coldEffect, int heavyColdLevel)
    {
        if (GameApp.Instance.LevelManager?.CameraCtrl?.CameraEffect is not { } effects)
            return;
        if (hotEffect == 0)
            effects.HotEffect = false;
        effects.ColdEffect = coldEffect != 0;
        effects.HeavyColdLevel = heavyColdLevel;
        if (hotEffect != 0)
            effects.HotEffect = true;
    }
}
