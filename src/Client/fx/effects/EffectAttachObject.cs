using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>Goes with any object of the scene, and ends with it.</summary>
[ForScripts]
public sealed class EffectAttachObject : EffectBase
{
    Vector3 mOffset;
    SceneObject? mAttachedObj;

    public override Vector3 Position =>
        mAttachedObj is { Alive: true, Transform: var place } ? place.Position + place.DirectionToWorld(mOffset) : Vector3.Zero;

    protected override bool TurnsToCamera => true;

    /// <param name="offset">Along the object's own axes.</param>
    public EffectAttachObject SetOffset(Vector3 offset)
    {
        mOffset = offset;
        return this;
    }

    public EffectAttachObject SetAttachedObj(SceneObject attached)
    {
        mAttachedObj = attached;
        return this;
    }

    public override void Update()
    {
        if (mAttachedObj is not { Alive: true })
            Destroy();
        base.Update();
    }
}
