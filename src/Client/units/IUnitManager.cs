using System.Numerics;

namespace Game;

/// <summary>Everything in the world that lives or stands, with the local player's own unit.</summary>
public interface IUnitManager
{
    bool PlayerIsThere { get; }

    /// <summary>The player's unit has its data and can be seen.</summary>
    bool PlayerIsComplete { get; }

    /// <summary>Where the player's unit is seen; none without it.</summary>
    Vector3? PlayerPosition => null;

    /// <summary>The player's unit as others meet it on the map; none without it.</summary>
    IMapUnit? SelfOnMap => null;

    /// <summary>Those that can give light, whether they do or not.</summary>
    IReadOnlyList<ILightSource> LightSources => [];

    void Update();

    void LateUpdate();

    /// <summary>All units go, as the level does.</summary>
    void Destroy() { }

    /// <summary>Turns the pictures of all units to the camera.</summary>
    void Face2Camera() { }
}
