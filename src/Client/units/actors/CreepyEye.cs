using System.Numerics;
using Engine;

namespace Game;

/// <summary>Eyes that stare out of the dark.</summary>
[ForScripts]
public sealed class CreepyEye : DarkCreature
{
    public const float EYE_MIN_DISTANCE = 7;
    public const float EYE_MAX_DISTANCE = 18;

    const long FirstId = 2_000_000_010;

    public void AddEye(Vector3 center)
    {
        uint template = (uint)Dice.Range(17000, 17004);
        if (Add(center, template, FirstId, "CreepyEye", Dice.Range(EYE_MIN_DISTANCE, EYE_MAX_DISTANCE)) is not { } eye)
            return;
        eye.Data!.Type = UnitType.FrontMostEffect;
        eye.Skin!.SetNoLigth(noLight: true);
        eye.Skin.SkinObj!.Transform.LocalScale = new Vector3(Dice.Range(2, 4));
    }

    /// <summary>The object returns to its pool, and its next user expects the normal size.</summary>
    public override void ResetUnit(UnitBase unit)
    {
        if (unit.Skin?.SkinObj is { } shown)
            shown.Transform.LocalScale = Vector3.One;
    }
}
