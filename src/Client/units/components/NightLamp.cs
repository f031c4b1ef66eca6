using Tovrin;

namespace Game;

/// <summary>
/// Something on the map that gives light from dusk on. It plays an animation such as "lamp-lit" then, and "lamp" by day.
/// </summary>
public sealed class NightLamp : BaseComponent
{
    const string Lit = "-lit";

    string animation = "";
    int reach;
    bool burns;

    /// <summary>Switches a new unit by the hour when its animation says that it burns.</summary>
    public static void AddTo(UnitBase unit)
    {
        if (!unit.DefaultAnimation.EndsWith(Lit, StringComparison.Ordinal))
            return;
        var lamp = unit.Component!.AddComponent<NightLamp>();
        (lamp.animation, lamp.reach, lamp.burns) = (unit.DefaultAnimation, unit.Data!.Prop[ValueType.PropLightRadius], true);
        lamp.Enable = true;
    }

    public override void Update()
    {
        bool dark = GameApp.Instance.GameData.CurLevelData.weatherData.DayType != day_night_type.Day;
        if (dark == burns || UnitBase is not { Alive: true, Skin.FirstLoadLock: false } unit)
            return;
        burns = dark;
        unit.Skin.DoAction(dark ? animation : animation[..^Lit.Length], false, "", "", 0, 1);
        unit.Data.Prop[ValueType.PropLightRadius] = dark ? reach : 0;
    }
}
