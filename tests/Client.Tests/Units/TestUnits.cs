using System.Numerics;
using Engine.Scenes;

namespace Game.Tests;

/// <summary>The player's unit is where a test says, without being made.</summary>
sealed class TestUnits : UnitManager
{
    public Vector3? Place { get; set; }

    public SceneObject? Model { get; init; }

    /// <summary>Done in each frame in which the player is there.</summary>
    public Action? Updated { get; set; }

    /// <summary>How often all were turned to the camera.</summary>
    public int Turned { get; private set; }

    public override bool PlayerIsThere => Place != null;

    public override bool PlayerIsComplete => Place != null;

    public override Vector3? PlayerPosition => Place;

    public override SceneObject? PlayerModel => Model;

    public override void Update() => Updated?.Invoke();

    public override void Face2Camera() => Turned++;
}
