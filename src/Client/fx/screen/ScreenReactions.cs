using Tovrin;

namespace Game;

public sealed partial class GTovrinProtocolImpl
{
    /// <summary>Players feel hot above this temperature, unless they have an overheating temperature of their own.</summary>
    const int Heat = 65;

    /// <summary>Players with an overheating temperature already feel hot this many degrees below it.</summary>
    const int BeforeOverheating = 5;

    /// <summary>Players feel cold up to this temperature. For every 5 degrees below 0, the ice on the screen grows by a level.</summary>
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
        else if (degrees != 0) // At exactly 0, the effects stay as they are.
            changeCameraEffect(
                hotEffect: 0, coldEffect: degrees <= Cold ? 1 : 0, heavyColdLevel: degrees < 0 ? (int)MathF.Ceiling(-degrees / Cold) : 0);
    }

    void changeCameraEffect(int hotEffect, int coldEffect, int heavyColdLevel)
    {
        if (GameApp.Instance.LevelManager?.CameraCtrl?.CameraEffect is not { } effects)
            return;
        effects.ColdEffect = coldEffect != 0;
        effects.HeavyColdLevel = heavyColdLevel;
        effects.HotEffect = hotEffect != 0;
    }
}
