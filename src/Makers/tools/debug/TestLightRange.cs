using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>Shows the range of a light and its distance from another unit, for testers.</summary>
public sealed class TestLightRange : Component
{
    public uint lightObjId;
    public uint inLightObjId;

    /// <summary>Set this to true after changing the ids.</summary>
    public bool IsRefreshObjId;

    UnitBase? light;
    UnitBase? inLight;

    public float lightRange { get; private set; }

    public float objRange { get; private set; }

    protected override void OnFrame()
    {
        if (IsRefreshObjId)
        {
            var units = GameApp.Instance.UnitManager;
            (light, inLight, IsRefreshObjId) = (units.GetUnitByObjId(lightObjId), units.GetUnitByObjId(inLightObjId), false);
        }
        if (light is not { Alive: true })
            return;
        lightRange = light.Data.Prop.LightRange;
        if (inLight is { Alive: true })
            objRange = Vector3.Distance(light.Skin.Position, inLight.Skin.Position);
    }
}
