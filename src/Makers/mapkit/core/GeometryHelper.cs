using System.Numerics;
using Engine.Scenes;

namespace GKMap;

/// <summary>Finds the point where a ray hits a mesh on the map. If it hits none, the ground or another plane is used.</summary>
public static class GeometryHelper
{
    /// <summary>Meshes that are farther away are ignored.</summary>
    const float RayLength = 1000;

    /// <param name="layerMask">One bit for each layer whose meshes can be hit.</param>
    /// <returns>If no mesh is hit, the point on the line that is closest to the world's origin.</returns>
    public static Vector3 GetProjectionPoint(Vector3 initialPos, Vector3 direction, int layerMask) =>
        FindNearestHit(new Ray(initialPos, Vector3.Normalize(direction)), layerMask)
        ?? GetIntersectWithLineAndPlane(initialPos, direction, direction, Vector3.Zero);

    /// <inheritdoc cref="GetProjectionPoint"/>
    /// <param name="screenPos">In pixels, from the lower left corner.</param>
    /// <returns>If no mesh is hit, the point on the ground.</returns>
    public static Vector3 GetHitPointFromScreenPos(Camera camera, Vector2 screenPos, int layerMask)
    {
        var ray = camera.RayThrough(screenPos);
        return FindNearestHit(ray, layerMask) ?? GetIntersectWithLineAndPlane(ray.Origin, ray.Direction, Vector3.UnitY, Vector3.Zero);
    }

    /// <summary>The point can also be behind the start of the line.</summary>
    public static Vector3 GetIntersectWithLineAndPlane(Vector3 point, Vector3 direct, Vector3 planeNormal, Vector3 planePoint)
    {
        var along = Vector3.Normalize(direct);
        return point + along * (Vector3.Dot(planePoint - point, planeNormal) / Vector3.Dot(along, planeNormal));
    }

    static Vector3? FindNearestHit(in Ray ray, int layerMask)
    {
        float nearest = RayLength;
        bool found = false;
        foreach (var sceneObject in World.Objects)
        {
            if (!sceneObject.ActiveInScene || (layerMask >> sceneObject.Layer & 1) == 0
                || sceneObject.Get<MeshRenderer>() is not { Mesh: { } mesh, Bounds: { } box }
                || !box.Hit(ray, out float distance) || distance > nearest)
                continue;
            for (int i = 0; i < mesh.IndexCount; i += 3)
            {
                if (Intersect(ray, Corner(i), Corner(i + 1), Corner(i + 2)) is not { } at || at > nearest)
                    continue;
                (nearest, found) = (at, true);
            }

            Vector3 Corner(int index) => sceneObject.Transform.PointToWorld(mesh.Vertices[mesh.Indices[index]].Position);
        }
        return found ? ray.At(nearest) : null;
    }

    /// <returns>The distance to the triangle, from either side. Null if the ray misses the triangle.</returns>
    static float? Intersect(in Ray ray, Vector3 a, Vector3 b, Vector3 c)
    {
        var (toB, toC) = (b - a, c - a);
        var perpendicular = Vector3.Cross(ray.Direction, toC);
        float determinant = Vector3.Dot(toB, perpendicular);
        if (determinant == 0)
            return null; // the ray is parallel to the triangle
        var start = ray.Origin - a;
        var side = Vector3.Cross(start, toB);

        // The point is a + u * toB + v * toC.
        float u = Vector3.Dot(start, perpendicular) / determinant;
        float v = Vector3.Dot(ray.Direction, side) / determinant;
        float distance = Vector3.Dot(toC, side) / determinant;
        return u >= 0 && v >= 0 && u + v <= 1 && distance >= 0 ? distance : null;
    }
}
