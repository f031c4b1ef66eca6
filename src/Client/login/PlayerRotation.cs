using Engine.Scenes;

namespace Game;

/// <summary>One of the two characters in the scene for choosing a character. One is shown while the other is replaced.</summary>
[ForScripts]
public sealed class PlayerRotation
{
    /// <summary>The parent of the character. It moves with a part of the animated background.</summary>
    public SceneObject? playerRoot;

    public SceneObject? playerObj;

    /// <summary>0 if the character is shown; 1 if it has turned away or is hidden.</summary>
    public int direction;
}
