using System.Numerics;
using Engine.Scenes;

namespace Game.Tests;

/// <summary>Lets tests set the player's position without creating a unit.</summary>
sealed class TestUnits : UnitManager
{
    public Vector3? Place { get; set; }

    public SceneObject? Model { get; init; }

    /// <summary>Called each frame.</summary>
    public Action? Updated { get; set; }

    /// <summary>How often the units were turned to the camera.</summary>
    public int Turned { get; private set; }

    public override bool HasPlayer => Place != null;

    public override bool PlayerIsComplete => Place != null;

    public override Vector3? PlayerPosition => Place;

    public override SceneObject? PlayerModel => Model;

    public override void Update() => Updated?.Invoke();

    public override void Face2Camera() => Turned++;
}
