using System.Numerics;
using Engine.Display;

namespace Engine.Scenes;

/// <summary>
/// Screen positions are in pixels from the bottom left, and viewport positions from 0 to 1. In both, z is the distance along
/// the camera's forward axis.
/// </summary>
public sealed partial class Camera
{
    public bool Orthographic { get; set; }

    /// <summary>Half the height of the view in world units, for orthographic cameras.</summary>
    public float OrthographicSize { get; set; } = 5;

    /// <summary>The vertical angle of view in degrees.</summary>
    public float FieldOfView { get; set; } = 60;

    public float Near { get; set; } = 0.3f;

    public float Far { get; set; } = 1000;

    public int PixelWidth => Target?.Width ?? Screen.Width;

    public int PixelHeight => Target?.Height ?? Screen.Height;

    /// <summary>Width divided by height.</summary>
    public float Aspect => (float)Math.Max(PixelWidth, 1) / Math.Max(PixelHeight, 1);

    /// <summary>Transforms from the world to the camera. The z-axis points away from the camera.</summary>
    public Matrix4x4 View
    {
        get
        {
            var inverseRotation = Quaternion.Conjugate(Transform.Rotation);
            var view = Matrix4x4.CreateFromQuaternion(inverseRotation);
            view.Translation = Vector3.Transform(-Transform.Position, inverseRotation);
            return view;
        }
    }

    /// <summary>Transforms from the camera to the screen, with a depth from 0 to 1.</summary>
    public Matrix4x4 Projection
    {
        get
        {
            if (Orthographic)
                return Matrix4x4.CreateOrthographicLeftHanded(2 * OrthographicSize * Aspect, 2 * OrthographicSize, Near, Far);

            // Invalid values would throw an exception, so use the nearest valid ones.
            float angle = float.DegreesToRadians(Math.Clamp(FieldOfView, 0.01f, 179));
            float near = Math.Max(Near, 0.001f);
            return Matrix4x4.CreatePerspectiveFieldOfViewLeftHanded(angle, Aspect, near, Math.Max(Far, near * 2));
        }
    }

    /// <summary>If the point is behind the camera, the result is mirrored and its z is negative.</summary>
    public Vector3 WorldToViewport(Vector3 point)
    {
        var viewPoint = Vector3.Transform(point, View);
        var projection = Projection;
        float distance = Orthographic ? 1 : viewPoint.Z;
        if (distance == 0)
            distance = float.Epsilon;
        return new Vector3(
            0.5f + 0.5f * viewPoint.X * projection.M11 / distance,
            0.5f + 0.5f * viewPoint.Y * projection.M22 / distance,
            viewPoint.Z);
    }

    public Vector3 ViewportToWorld(Vector3 point)
    {
        var projection = Projection;
        float distance = Orthographic ? 1 : point.Z;
        var viewPoint = new Vector3(
            (2 * point.X - 1) * distance / projection.M11, (2 * point.Y - 1) * distance / projection.M22, point.Z);
        return Transform.Position + Vector3.Transform(viewPoint, Transform.Rotation);
    }

    public Vector3 WorldToScreen(Vector3 point) => WorldToViewport(point) * new Vector3(PixelWidth, PixelHeight, 1);

    public Vector3 ScreenToWorld(Vector3 point) => ViewportToWorld(point / new Vector3(PixelWidth, PixelHeight, 1));

    /// <summary>Returns the ray from the near plane through a point on the screen.</summary>
    public Ray RayThrough(Vector2 screenPoint)
    {
        var start = ScreenToWorld(new Vector3(screenPoint, Near));
        var further = ScreenToWorld(new Vector3(screenPoint, Near + 1));
        return new Ray(start, Vector3.Normalize(further - start));
    }
}
