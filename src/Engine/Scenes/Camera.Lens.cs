using System.Numerics;
using Engine.Display;

namespace Engine.Scenes;

/// <summary>
/// Points on the screen are in pixels from its bottom left, those on the viewport from 0 to 1; both have the distance along
/// the camera's forward axis as their z.
/// </summary>
public sealed partial class Camera
{
    public bool Orthographic { get; set; }

    /// <summary>Half the height of the picture in world units, without perspective.</summary>
    public float OrthographicSize { get; set; } = 5;

    /// <summary>From the bottom to the top of the picture, in degrees.</summary>
    public float FieldOfView { get; set; } = 60;

    public float Near { get; set; } = 0.3f;

    public float Far { get; set; } = 1000;

    public int PixelWidth => Target?.Width ?? Screen.Width;

    public int PixelHeight => Target?.Height ?? Screen.Height;

    /// <summary>Width by height.</summary>
    public float Aspect => (float)Math.Max(PixelWidth, 1) / Math.Max(PixelHeight, 1);

    /// <summary>From the world to the camera's space, in which z points away from it.</summary>
    public Matrix4x4 View
    {
        get
        {
            var back = Quaternion.Conjugate(Transform.Rotation);
            var view = Matrix4x4.CreateFromQuaternion(back);
            view.Translation = Vector3.Transform(-Transform.Position, back);
            return view;
        }
    }

    /// <summary>From the camera's space to the screen, depth 0 to 1.</summary>
    public Matrix4x4 Projection
    {
        get
        {
            if (Orthographic)
                return Matrix4x4.CreateOrthographicLeftHanded(2 * OrthographicSize * Aspect, 2 * OrthographicSize, Near, Far);

            // Impossible values would end the frame; the nearest possible ones only look odd.
            float angle = float.DegreesToRadians(Math.Clamp(FieldOfView, 0.01f, 179));
            float near = Math.Max(Near, 0.001f);
            return Matrix4x4.CreatePerspectiveFieldOfViewLeftHanded(angle, Aspect, near, Math.Max(Far, near * 2));
        }
    }

    /// <summary>A point behind the camera comes out mirrored, with a z below 0.</summary>
    public Vector3 WorldToViewport(Vector3 point)
    {
        var seen = Vector3.Transform(point, View);
        var projection = Projection;
        float width = Orthographic ? 1 : seen.Z;
        if (width == 0)
            width = float.Epsilon;
        return new Vector3(
            0.5f + 0.5f * seen.X * projection.M11 / width, 0.5f + 0.5f * seen.Y * projection.M22 / width, seen.Z);
    }

    public Vector3 ViewportToWorld(Vector3 point)
    {
        var projection = Projection;
        float width = Orthographic ? 1 : point.Z;
        var seen = new Vector3(
            (2 * point.X - 1) * width / projection.M11, (2 * point.Y - 1) * width / projection.M22, point.Z);
        return Transform.Position + Vector3.Transform(seen, Transform.Rotation);
    }

    public Vector3 WorldToScreen(Vector3 point) => WorldToViewport(point) * new Vector3(PixelWidth, PixelHeight, 1);

    public Vector3 ScreenToWorld(Vector3 point) => ViewportToWorld(point / new Vector3(PixelWidth, PixelHeight, 1));

    /// <summary>The line of all that is seen at a point of the screen, from the near plane on.</summary>
    public Ray RayThrough(Vector2 screenPoint)
    {
        var start = ScreenToWorld(new Vector3(screenPoint, Near));
        var further = ScreenToWorld(new Vector3(screenPoint, Near + 1));
        return new Ray(start, Vector3.Normalize(further - start));
    }
}
