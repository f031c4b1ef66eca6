using System.Numerics;

namespace Engine.Scenes;

/// <summary>
/// The position, rotation and scale of a scene object, relative to its parent. X points right, y up and z forward
/// (left-handed). Angles are in degrees, and the order of rotation is z, x, y.
/// </summary>
[ForScripts]
public sealed partial class Transform
{
    Vector3 localPosition;
    Quaternion localRotation = Quaternion.Identity;
    Vector3 localScale = Vector3.One;
    Matrix4x4 world = Matrix4x4.Identity;
    bool worldIsCurrent;

    /// <summary>Stores the assigned angles, because they can't be restored exactly from the rotation.</summary>
    Vector3? localEulerAngles = Vector3.Zero;

    internal Transform(SceneObject owner) => Object = owner;

    public SceneObject Object { get; }

    public Vector3 LocalPosition
    {
        get => localPosition;
        set
        {
            if (localPosition == value)
                return;
            localPosition = value;
            Moved();
        }
    }

    public Quaternion LocalRotation
    {
        get => localRotation;
        set
        {
            if (localRotation == value)
                return;
            // The default value isn't a valid rotation, so treat it as no rotation.
            localRotation = value == default ? Quaternion.Identity : Quaternion.Normalize(value);
            localEulerAngles = null;
            Moved();
        }
    }

    /// <summary>From 0 to 360, excluding 360.</summary>
    public Vector3 LocalEulerAngles
    {
        get => localEulerAngles ??= Euler.Of(localRotation);
        set
        {
            LocalRotation = Euler.ToRotation(value);
            localEulerAngles = Euler.Wrap(value);
        }
    }

    public Vector3 LocalScale
    {
        get => localScale;
        set
        {
            if (localScale == value)
                return;
            localScale = value;
            Moved();
        }
    }

    /// <summary>Transforms from this object to the world.</summary>
    public ref readonly Matrix4x4 World
    {
        get
        {
            if (!worldIsCurrent)
            {
                world = Matrix4x4.CreateScale(localScale) * Matrix4x4.CreateFromQuaternion(localRotation);
                world.Translation = localPosition;
                if (Parent != null)
                    world *= Parent.World;
                worldIsCurrent = true;
            }
            return ref world;
        }
    }

    /// <summary>Transforms from the world to this object.</summary>
    public Matrix4x4 FromWorld => Matrix4x4.Invert(World, out var inverse) ? inverse : Matrix4x4.Identity;

    public Vector3 Position
    {
        get => World.Translation;
        set => LocalPosition = Parent == null ? value : Parent.PointFromWorld(value);
    }

    public Quaternion Rotation
    {
        get
        {
            var rotation = localRotation;
            for (var parent = Parent; parent != null; parent = parent.Parent)
                rotation = parent.localRotation * Mirrored(rotation, parent.localScale);
            return rotation;
        }
        set
        {
            if (Parent != null)
                value = Mirrored(Quaternion.Conjugate(Parent.Rotation) * value, Parent.MirrorSigns);
            LocalRotation = value;
        }
    }

    /// <summary>The same as <see cref="LocalEulerAngles"/>, but relative to the world.</summary>
    public Vector3 EulerAngles
    {
        get => Parent == null ? LocalEulerAngles : Euler.Of(Rotation);
        set
        {
            if (Parent == null)
                LocalEulerAngles = value;
            else
                Rotation = Euler.ToRotation(value);
        }
    }

    /// <summary>The scale relative to the world. Not exact if parents are both rotated and scaled unevenly.</summary>
    public Vector3 Scale => GetScale(World, Rotation);

    public Vector3 Forward => Vector3.Transform(Vector3.UnitZ, Rotation);

    public Vector3 Right => Vector3.Transform(Vector3.UnitX, Rotation);

    public Vector3 Up => Vector3.Transform(Vector3.UnitY, Rotation);

    internal void CopyLocalTransform(Transform other)
    {
        LocalPosition = other.localPosition;
        LocalRotation = other.localRotation;
        localEulerAngles = other.localEulerAngles;
        LocalScale = other.localScale;
    }

    /// <summary>
    /// Rotates the object so that <see cref="Forward"/> points to the target. Ignored if the target is the object's own
    /// position.
    /// </summary>
    public void LookAt(Vector3 target, Vector3? up = null) => LookAlong(target - Position, up);

    public void LookAlong(Vector3 direction, Vector3? up = null)
    {
        if (direction.LengthSquared() < 1e-12f)
            return;
        var forward = Vector3.Normalize(direction);
        var right = Vector3.Cross(up ?? Vector3.UnitY, forward);
        // If the direction is parallel to "up", any horizontal axis is valid.
        if (right.LengthSquared() < 1e-12f)
            right = Vector3.Cross(Math.Abs(forward.Y) > 0.9f ? -Vector3.UnitZ * forward.Y : Vector3.UnitY, forward);
        right = Vector3.Normalize(right);
        var above = Vector3.Cross(forward, right);
        Rotation = Quaternion.CreateFromRotationMatrix(new Matrix4x4(
            right.X, right.Y, right.Z, 0,
            above.X, above.Y, above.Z, 0,
            forward.X, forward.Y, forward.Z, 0,
            0, 0, 0, 1));
    }

    /// <summary>Rotates the object about its own axes.</summary>
    public void Rotate(Vector3 angles) => LocalRotation *= Euler.ToRotation(angles);

    /// <summary>Rotates the object about one of its own axes.</summary>
    public void Rotate(Vector3 axis, float degrees) =>
        LocalRotation *= Quaternion.CreateFromAxisAngle(Vector3.Normalize(axis), float.DegreesToRadians(degrees));

    /// <summary>Moves the object along its own axes, in world units.</summary>
    public void Move(Vector3 by) => Position += Vector3.Transform(by, Rotation);

    public Vector3 PointToWorld(Vector3 point) => Vector3.Transform(point, World);

    public Vector3 PointFromWorld(Vector3 point) => Vector3.Transform(point, FromWorld);

    /// <summary>Only rotates the direction. Its length stays the same.</summary>
    public Vector3 DirectionToWorld(Vector3 direction) => Vector3.Transform(direction, Rotation);

    public Vector3 DirectionFromWorld(Vector3 direction) => Vector3.Transform(direction, Quaternion.Conjugate(Rotation));

    /// <summary>The product of the signs of all scales up to the root.</summary>
    Vector3 MirrorSigns
    {
        get
        {
            var signs = Vector3.One;
            for (var t = this; t != null; t = t.Parent)
                signs *= Vector3.CopySign(Vector3.One, t.localScale);
            return signs;
        }
    }

    /// <summary>Mirrors a rotation along the axes with a negative scale.</summary>
    static Quaternion Mirrored(Quaternion rotation, Vector3 scale)
    {
        float x = MathF.CopySign(1, scale.X);
        float y = MathF.CopySign(1, scale.Y);
        float z = MathF.CopySign(1, scale.Z);
        return new Quaternion(rotation.X * y * z, rotation.Y * x * z, rotation.Z * x * y, rotation.W);
    }

    static Vector3 GetScale(in Matrix4x4 matrix, Quaternion rotation)
    {
        var withoutRotation = matrix * Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(rotation));
        return new Vector3(withoutRotation.M11, withoutRotation.M22, withoutRotation.M33);
    }

    void Moved()
    {
        // If this matrix is already out of date, those of the children are too.
        if (!worldIsCurrent)
            return;
        worldIsCurrent = false;
        foreach (var child in children)
            child.Moved();
    }
}
