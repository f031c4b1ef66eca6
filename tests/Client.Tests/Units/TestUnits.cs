using System.Numerics;
using Engine.Scenes;

namespace Game.Tests;

/// <summary>Lets tests set the player's position without creating a unit.</summary>
sealed class TestUnits : UnitManager
{
    /// <summary>The player's position; null if there is no player.</summary>
    public Vector3? PlayerAt { get; set; }

    public SceneObject? Model { get; init; }

    /// <summary>Called each frame.</summary>
    public Action? Updated { get; set; }

    /// <summary>How often the units were turned to the camera.</summary>
    public int Turned { get; private set; }

    public override bool HasPlayer => PlayerAt != null;

    public override bool PlayerIsComplete => PlayerAt != null;

    public override Vector3? PlayerPosition => PlayerAt;

    public override SceneObject? PlayerModel => Model;

    public override void Update() => Updated?.Invoke();

    public override void Face2Camera() => Turned++;
}
