using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>An effect that follows an object of the scene. It ends when the object is gone.</summary>
[ForScripts]
public sealed class EffectAttachObject : EffectBase
{
    Vector3 ownOffset;
    SceneObject? attachedObj;

    public override Vector3 Position =>
        attachedObj is { Alive: true, Transform: var transform }
            ? transform.Position + transform.DirectionToWorld(ownOffset)
            : Vector3.Zero;

    protected override bool TurnsToCamera => true;

    /// <param name="offset">In the local space of the object.</param>
    public EffectAttachObject SetOffset(Vector3 offset)
    {
        ownOffset = offset;
        return this;
    }

    public EffectAttachObject SetAttachedObj(SceneObject attached)
    {
        attachedObj = attached;
        return this;
    }

    public override void Update()
    {
        if (attachedObj is not { Alive: true })
            Destroy();
        base.Update();
    }
}
