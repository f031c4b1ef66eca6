using System.Numerics;
using Engine.Scenes;

namespace GKMap;

/// <summary>Keeps a camera at a fixed distance from an object, and turned to it.</summary>
public sealed class FollowCam : Component
{
    public SceneObject? target;
    public Vector3 offset;

    protected override void OnLateFrame()
    {
        if (target is not { Alive: true })
            return;
        Transform.Position = target.Transform.Position + offset;
        Transform.LookAt(target.Transform.Position);
    }
}
