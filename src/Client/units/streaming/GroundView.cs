using System.Numerics;
using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>The part of the ground that the camera sees, with a margin: things are made before they come into view.</summary>
sealed class GroundView
{
    // How much farther it reaches from its middle than what is really seen.
    const float FarMargin = 1.3f;
    const float NearMargin = 1.5f;

    /// <summary>From the camera; where it looks over the horizon, there is no ground to be hit.</summary>
    const float Farthest = 500;

    /// <summary>In viewport coordinates, against the clock.</summary>
    static readonly Vector2[] viewport = [new(0, 0), new(1, 0), new(1, 1), new(0, 1)];

    /// <summary>From the middle. The world may be large, and numbers that small stay exact.</summary>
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

    /// <summary>Whether a point is before the ground that is seen. Without a camera nothing is.</summary>
    /// <param name="isTraced">The log says how it was found out.</param>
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
        var place = new Vector2(point.X, point.Z) - middle;
        bool isInside = IsInside(place);
        if (isTraced)
            Log.Error($"InputPos:{point},doubleAreaTriagles:{AreaFrom(place)},doubleArea:{AreaFrom(Vector2.Zero)},IsInRange:{isInside}");
        return isInside;
    }

    bool IsInside(Vector2 place)
    {
        for (int i = 0; i < corners.Length; i++)
        {
            var side = corners[(i + 1) % corners.Length] - corners[i];
            var way = place - corners[i];
            if (side.X * way.Y - side.Y * way.X < 0)
                return false;
        }
        return true;
    }

    /// <summary>Twice the area of the triangles between a point and the sides: from outside it's larger than from within.</summary>
    float AreaFrom(Vector2 place)
    {
        float area = 0;
        for (int i = 0; i < corners.Length; i++)
        {
            var (one, other) = (corners[i] - place, corners[(i + 1) % corners.Length] - place);
            area += Math.Abs(one.X * other.Y - one.Y * other.X);
        }
        return area;
    }

    Vector2 HitGround(Camera camera, Vector2 at)
    {
        var way = camera.ViewportToWorld(new Vector3(at, 1)) - eye;
        float distance = way.Y < 0 ? Math.Min(eye.Y / -way.Y, Farthest) : Farthest;
        var hit = eye + way * distance;
        return new Vector2(hit.X, hit.Z);
    }
}
