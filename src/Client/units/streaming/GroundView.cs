using System.Numerics;
using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>The ground that the camera sees, with a margin, so that units are created before they come into view.</summary>
sealed class GroundView
{
    // How much larger the area is than the visible part, measured from its middle.
    const float FarMargin = 1.3f;
    const float NearMargin = 1.5f;

    /// <summary>The maximum distance from the camera. Above the horizon, the view never hits the ground.</summary>
    const float Farthest = 500;

    /// <summary>In viewport coordinates, counterclockwise.</summary>
    static readonly Vector2[] viewport = [new(0, 0), new(1, 0), new(1, 1), new(0, 1)];

    /// <summary>Relative to the middle: in a large world, absolute coordinates would be less precise.</summary>
    readonly Vector2[] corners = new Vector2[4];

    Vector3 eye;
    Vector2 middle;

    public void Update(Camera camera)
    {
        eye = camera.Transform.Position;
        middle = HitGround(camera, new Vector2(0.5f));
        for (int i = 0; i < corners.Length; i++)
            corners[i] = (HitGround(camera, viewport[i]) - middle) * (i < 2 ? NearMargin : FarMargin);
    }

    /// <summary>
    /// Whether the camera sees a point. Points above the ground count if there is visible ground behind them. Always false without a
    /// camera.
    /// </summary>
    /// <param name="isTraced">Log the calculation.</param>
    public bool Contains(Vector3 point, bool isTraced = false)
    {
        if (corners[0] == corners[1])
            return false;
        if (point.Y > 0)
        {
            if (point.Y >= eye.Y)
                return false;
            point = eye + (point - eye) * (eye.Y / (eye.Y - point.Y));
        }
        var position = new Vector2(point.X, point.Z) - middle;
        bool isInside = IsInside(position);
        if (isTraced)
            Log.Error($"InputPos:{point},doubleAreaTriagles:{AreaFrom(position)},doubleArea:{AreaFrom(Vector2.Zero)},IsInRange:{isInside}");
        return isInside;
    }

    bool IsInside(Vector2 position)
    {
        for (int i = 0; i < corners.Length; i++)
        {
            var side = corners[(i + 1) % corners.Length] - corners[i];
            var direction = position - corners[i];
            if (side.X * direction.Y - side.Y * direction.X < 0)
                return false;
        }
        return true;
    }

    /// <summary>Twice the area of the triangles between a point and the sides. It is larger for points outside.</summary>
    float AreaFrom(Vector2 position)
    {
        float area = 0;
        for (int i = 0; i < corners.Length; i++)
        {
            var (one, other) = (corners[i] - position, corners[(i + 1) % corners.Length] - position);
            area += Math.Abs(one.X * other.Y - one.Y * other.X);
        }
        return area;
    }

    Vector2 HitGround(Camera camera, Vector2 viewportPoint)
    {
        var direction = camera.ViewportToWorld(new Vector3(viewportPoint, 1)) - eye;
        float distance = direction.Y < 0 ? Math.Min(eye.Y / -direction.Y, Farthest) : Farthest;
        var hit = eye + direction * distance;
        return new Vector2(hit.X, hit.Z);
    }
}
