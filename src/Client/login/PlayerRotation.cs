using Engine.Scenes;

namespace Game;

/// <summary>One of the two characters that take turns in front of the player.</summary>
[ForScripts]
public sealed class PlayerRotation
{
    /// <summary>Follows a symbol of the background.</summary>
    public SceneObject? playerRoot;

    public SceneObject? playerObj;

    /// <summary>0 faces the player; 1 has turned away, or waits.</summary>
    public int direction;
}
