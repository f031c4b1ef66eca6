using System.Numerics;
using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>
/// Places the camera above the point that it follows, with a little lag. The closer the camera, the flatter its view.
/// </summary>
[ForScripts]
public sealed class CameraMove : Component
{
    public const float DEFAULT_DISTANCE = 24;
    public const float MIN_DISTANCE = 10;
    public const float MAX_DISTANCE = 31;
    public const float MIN_EULERX = 26;
    public const float MAX_EULERX = 47;
    public const float MIN_VERTICAL_OFFSET = 0;
    public const float MAX_VERTICAL_OFFSET = 0.6f;

    const float DefaultSpeed = 6;
    const float MaxLag = 2;
    const float SecondsWithoutLag = 2;

    float distanceScale = 1;
    float curDistance = DEFAULT_DISTANCE;
    float targetDistance;

    /// <summary>The camera is zooming to <see cref="targetDistance"/>.</summary>
    bool autoMoving;

    float cameraMoveSpeed = DefaultSpeed;
    Vector3 lastFrameTracePosition;

    /// <summary>The start of the level in real time. The camera follows without lag in the first seconds.</summary>
    public double startTime { get; set; }

    /// <summary>The point that the camera follows.</summary>
    public Vector3 PlayerPosition { get; set; }

    /// <summary>The requested distance, relative to the default.</summary>
    public float DistanceScale
    {
        get => distanceScale;
        set => CurrentDistance = value * DEFAULT_DISTANCE;
    }

    /// <summary>Setting the distance also moves the camera.</summary>
    public float CurrentDistance
    {
        get => curDistance;
        set
        {
            distanceScale = value / DEFAULT_DISTANCE;
            curDistance = Math.Clamp(value, MIN_DISTANCE, MAX_DISTANCE);
            Place();
        }
    }

    /// <param name="immediate">Without lag.</param>
    public void SetTracePosition(Vector3 position, bool immediate)
    {
        PlayerPosition = position;
        if (immediate)
            lastFrameTracePosition = position;
    }

    /// <summary>Updates and returns the point above which the camera is placed. It lags behind <see cref="PlayerPosition"/>.</summary>
    public Vector3 GetTracePosition()
    {
        if (Clock.RealTime - startTime < SecondsWithoutLag)
            return lastFrameTracePosition = PlayerPosition;
        var offset = PlayerPosition - lastFrameTracePosition;
        float length = offset.Length();
        if (length == 0)
            return lastFrameTracePosition;
        float lag = Math.Min(length, MaxLag);
        lag -= lag * Math.Min(1, Clock.FrameTime * 5);
        return lastFrameTracePosition = PlayerPosition - offset / length * lag;
    }

    /// <summary>Zooms to another distance over the next frames.</summary>
    public void ChangeDistance(float target, float min, float max)
    {
        targetDistance = Math.Clamp(Math.Clamp(target, min, max), MIN_DISTANCE, MAX_DISTANCE);
        autoMoving = true;
    }

    public void ChangeDistanceScale(float scale, float minScale, float maxScale) =>
        ChangeDistance(scale * DEFAULT_DISTANCE, minScale * DEFAULT_DISTANCE, maxScale * DEFAULT_DISTANCE);

    public void MoveTowardsNearestPosition(float delta, float min, float max) =>
        ChangeDistance(CurrentDistance - delta, min, max);

    public void MoveTowardsFarthestPosition(float delta, float min, float max) =>
        ChangeDistance(CurrentDistance + delta, min, max);

    public void StopCamera() => autoMoving = false;

    /// <summary>Continues a zoom for a frame.</summary>
    /// <returns>Whether the zoom is still running.</returns>
    public bool UpdateMove()
    {
        if (autoMoving)
            MoveTowardsPosition(targetDistance);
        return autoMoving;
    }

    public void MoveTowardsPosition(float target)
    {
        float next = float.Lerp(CurrentDistance, target, Math.Min(1, Clock.FrameTime * cameraMoveSpeed));
        if (Math.Abs(next - target) < 0.05f)
        {
            next = target;
            autoMoving = false;
            ResumeCameraMoveSpeed();
        }
        CurrentDistance = next;
    }

    /// <param name="speed">Applies until the next zoom has ended.</param>
    public void SetCameraMoveSpeed(float speed) => cameraMoveSpeed = speed;

    public void ResumeCameraMoveSpeed() => cameraMoveSpeed = DefaultSpeed;

    void Place()
    {
        float far = (curDistance - MIN_DISTANCE) / (MAX_DISTANCE - MIN_DISTANCE);
        float near = Math.Max(1 - (curDistance - MIN_DISTANCE) / (DEFAULT_DISTANCE - MIN_DISTANCE), 0);
        float lift = float.Lerp(MIN_VERTICAL_OFFSET, MAX_VERTICAL_OFFSET, near);
        Transform.EulerAngles = Transform.EulerAngles with { X = float.Lerp(MIN_EULERX, MAX_EULERX, far) };
        Transform.Position = GetTracePosition() + Vector3.UnitY * lift - Transform.Forward * curDistance;
    }
}
