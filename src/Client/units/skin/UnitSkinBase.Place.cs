/*
 * Writes the unit's position and scale to its scene objects: position to SkinObj, scale to its
 * child PrefabRootObj. Position changes, DoData and, for units with an AnimOffset, the frame
 * update lead to UpdatePosition, which does nothing for carried units. UpdateAnimScalar applies
 * the scale in the unit's data at once, while DoScaleAnim starts a timed change that
 * LearpScaleAnim advances from OnUpdate. ResetPlace must run before a pooled skin serves another
 * unit, because the last written position and a running scale change would otherwise carry over.
 */
using System.Numerics;
using Engine;
using Tovrin;

namespace Game;

/// <summary>The figure's position, visibility and size.</summary>
public partial class UnitSkinBase
{
    const float AnimOffsetSpace = 0.1f;

    /// <summary>
    /// Differs from every finite position, so the first UpdatePosition after a reset gets past the
    /// comparison and places the object.
    /// </summary>
    static readonly Vector3 nowhere = new(float.NegativeInfinity);

    Vector3 position;
    /// <summary>
    /// The target last written to SkinObj, with all offsets included, so it can differ from
    /// Position.
    /// </summary>
    Vector3 recordLastPosition;
    Vector3 firstAnimScale;
    Vector3 targetAnimScale;
    double scalingStart;
    /// <summary>
    /// Zero means that no scale change is running.
    /// </summary>
    float scalingSeconds;

    /// <summary>For a carried unit, this is the position of its carrier, and a new value doesn't move the unit.</summary>
    public Vector3 Position
    {
        // Falls back to the stored value while the carrier or its skin is missing.
        get => Parent?.Owner?.Skin?.Position ?? position;
        set
        {
            position = value;
            if (HasOwner)
                return;
            if (SkinObj != null)
                UpdatePosition();
            if (Parent != null)
                GameApp.Instance.LevelManager?.WorldMap?.UnitChanged(Parent);
        }
    }

    /// <summary>Relative to the camera, in the latest frame.</summary>
    public Vector3 CameraPosition { get; private set; }

    /// <summary>How many degrees the figure turns in each frame.</summary>
    public Vector3 RotOffset { get; set; }

    /// <summary>Whether the figure is visible. If it is set, there can still be another reason against it.</summary>
    public virtual bool Show
    {
        get => visibility.IsVisible;
        set
        {
            visibility.IsHidden = !value;
            visibility.Update();
        }
    }

    /// <summary>Shows or hides the figure. While it is hidden, the unit doesn't block others.</summary>
    public bool VisibleWithCollider
    {
        set
        {
            visibility.IsRemoved = !value;
            visibility.Update();
            if (UnitBase.IsDestroyed(Parent) || GameApp.Instance.LevelManager?.WorldMap is not { } map)
                return;
            if (value)
                map.UnitChanged(Parent);
            else
                map.UnitDestroyed(Parent);
        }
    }

    public void GetPosition(out float x, out float y, out float z)
    {
        var position = Position;
        (x, y, z) = (position.X, position.Y, position.Z);
    }

    public void GetDistance(float x, float y, float z, out float distance) =>
        distance = Vector3.Distance(new Vector3(x, y, z), Position);

    public void MakeCameraPosition()
    {
        // Otherwise the value of an earlier frame remains.
        if (!DisableTransformChange && CameraTransf is { } camera)
            CameraPosition = camera.PointFromWorld(Position);
    }

    /// <summary>Moves the figure to the unit's position.</summary>
    public virtual void UpdatePosition()
    {
        if (SkinObj == null || HasOwner || Parent == null)
            return;
        var target = Position + (Parent.Component?.AdditionalPosition ?? Vector3.Zero);
        if (Parent.Data is { AnimOffset: not 0 } data)
        {
            // Leaves recordLastPosition untouched, so a later call with a camera still moves the
            // object.
            if (CameraTransf is not { } camera)
                return;
            // A positive offset moves the figure away from the camera: 3 gives 0.3 along its view
            // direction. The result changes as the camera turns, which is why OnUpdate repeats the
            // call each frame.
            target += camera.Forward * (AnimOffsetSpace * data.AnimOffset);
        }
        if (target == recordLastPosition)
            return;
        recordLastPosition = target;
        SkinObj.Transform.Position = target;
    }

    /// <summary>Called when the unit's appearance has changed. Notifies its components.</summary>
    public virtual void DoData()
    {
        if (SkinObj == null)
            return;
        UpdatePosition();
        Parent?.Component?.DoData();
    }

    public virtual void UpdateAnimScalar()
    {
        if (PrefabRootObj == null || Parent?.Data is not { } data)
            return;
        var scale = new Vector3(data.AnimScaleX, data.AnimScaleY, data.AnimScaleZ);
        // One zero axis discards the whole scale in favour of a uniform 0.6. Otherwise (1, 2, 1)
        // becomes (0.6, 1.2, 0.6), or stays (1, 2, 1) for a carried unit.
        if (scale.X == 0 || scale.Y == 0 || scale.Z == 0)
            scale = new Vector3(ModelScale);
        else if (!HasOwner)
            scale *= ModelScale;
        PrefabRootObj.Transform.LocalScale = scale;
    }

    /// <summary>Makes the unit grow or shrink.</summary>
    public void DoScaleAnim(Server_Scale_Change_Ntf message)
    {
        if (PrefabRootObj == null || Parent?.Data is not { } data || message.TargetSize is not { } size)
            return;
        // The message counts in hundredths: 150 is stored in the data as 1.5, and the figure's
        // target is 1.5 * 0.6 = 0.9.
        var scale = new Vector3(size.X, size.Y, size.Z) / 100;
        (data.AnimScaleX, data.AnimScaleY, data.AnimScaleZ) = (scale.X, scale.Y, scale.Z);
        targetAnimScale = scale * ModelScale;
        // Has to precede the next assignment, which takes the current scale as the starting point.
        if (message.NeedZero)
            PrefabRootObj.Transform.LocalScale = Vector3.Zero;
        firstAnimScale = PrefabRootObj.Transform.LocalScale;
        scalingStart = Clock.GameTime;
        float speed = Math.Abs(message.ChangeRate) / 100f;
        // The distance is measured across all three axes. Growing from 0.6 to 0.9 on each is about
        // 0.52, so a ChangeRate of 50 takes about 1.04 seconds. A zero rate, or a figure already
        // at its target, gives 0 and skips the animation.
        scalingSeconds = speed > 0 ? Vector3.Distance(targetAnimScale, firstAnimScale) / speed : 0;
        if (scalingSeconds == 0)
            PrefabRootObj.Transform.LocalScale = targetAnimScale;
    }

    void LearpScaleAnim()
    {
        if (scalingSeconds == 0)
            return;
        float t = (float)(Clock.GameTime - scalingStart) / scalingSeconds;
        // The cap at 1 makes a late frame end exactly on the target instead of beyond it.
        PrefabRootObj!.Transform.LocalScale = Vector3.Lerp(firstAnimScale, targetAnimScale, Math.Min(t, 1));
        if (t >= 1)
            scalingSeconds = 0;
    }

    void ResetPlace()
    {
        position = CameraPosition = RotOffset = Vector3.Zero;
        recordLastPosition = nowhere;
        scalingSeconds = 0;
        onGround = new Vector3(90, 0, 0);
        localHeadPos = Vector3.Zero;
        isHeightOutdated = true;
        IsHeadUpPropChanged = skipsNextNodes = false;
    }
}
