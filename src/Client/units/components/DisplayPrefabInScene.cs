using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>How a map editor shows a template. The game itself doesn't use it.</summary>
[ForScripts]
public sealed class DisplayPrefabInScene : Component
{
    public VISIBLE_STATE DisplayState { get; set; }

    public Vector3 DefaultRotation { get; set; }

    public Vector3 DefaultPosition { get; set; }
}

/// <summary>How the template stands in the map editor.</summary>
public enum VISIBLE_STATE
{
    TRACK_SLOPE,
    TRACK_VERTICAL,
    TRACK_DISABLE,
}

/// <summary>Marks templates that face the camera. Has no effect, because <see cref="UnitSkinBase.Face2Camera"/> turns the units.</summary>
[ForScripts]
public sealed class Face2Camera : Component;
