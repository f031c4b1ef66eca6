using Tovrin;

namespace Game;

/// <summary>
/// A lamp that is lit at dusk and at night. Its animation is "lamp-lit", for example, while it is lit, and otherwise "lamp".
/// </summary>
public sealed class NightLamp : BaseComponent
{
    const string Lit = "-lit";

    string animation = "";
    int lightRadius;
    bool isLit;

    /// <summary>Adds the component to units whose animation ends with "-lit".</summary>
    public static void AddTo(UnitBase unit)
    {
        if (!unit.DefaultAnimation.EndsWith(Lit, StringComparison.Ordinal))
            return;
        var lamp = unit.Component!.AddComponent<NightLamp>();
        (lamp.animation, lamp.lightRadius, lamp.isLit) = (unit.DefaultAnimation, unit.Data!.Prop[ValueType.PropLightRadius], true);
        lamp.Enable = true;
    }

    public override void Update()
    {
        bool isDark = GameApp.Instance.GameData.CurLevelData.weatherData.DayType != day_night_type.Day;
        if (isDark == isLit || UnitBase is not { Alive: true } unit)
            return;
        isLit = isDark;
        unit.PlayAnimation(isDark ? animation : animation[..^Lit.Length], loop: false);
        unit.Data.Prop[ValueType.PropLightRadius] = isDark ? lightRadius : 0;
    }
}
