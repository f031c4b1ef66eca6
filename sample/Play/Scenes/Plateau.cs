using System.Numerics;
using Game;
using Tovrin;

namespace Play.Scenes;

/// <summary>A map without a sea of its own. It is surrounded by plain water with waves.</summary>
public sealed class Plateau : Meadow
{
    protected override string Map => "plateau";

    protected override day_night_type TimeOfDay => day_night_type.Day;

    protected override Vector3 Start => new(-6, 0, -10);

    protected override (string Figure, Vector3 Place, ActorFaceEnum Face)[] OtherFigures => [];
}
