using System.Numerics;
using Game;
using Tovrin;

namespace Play.Scenes;

/// <summary>A small island that shows everything the ground can have: borders, a road and a shore.</summary>
public sealed class Islet : Meadow
{
    protected override string Map => "islet";

    protected override day_night_type TimeOfDay => day_night_type.Day;

    protected override Vector3 Start => new(-22, 0, -24);

    protected override (string Figure, Vector3 Place, ActorFaceEnum Face)[] OtherFigures => [];
}
