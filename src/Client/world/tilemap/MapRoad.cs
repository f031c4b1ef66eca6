using System.Collections;
using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>Draws the roads of a map as ribbons with tips at both ends. Their width varies slightly.</summary>
public sealed class MapRoad
{
    public const string StoneRoad = "Tile/1000/Materials/TerrainShaderStoneRoad.mat";
    public const string Path = "Tile/1000/Materials/TerrainShaderPath.mat";

    const float Width = 0.8f;

    /// <summary>How much the width of a straight road varies. The pattern repeats every four points.</summary>
    const float Swell = 0.25f;

    const float Tip = 0.25f;

    /// <summary>How strongly the curve keeps its direction around a point.</summary>
    const float Bend = 0.5f;

    /// <summary>The distance between two points of the curve, relative to the distance between two points of the road.</summary>
    const float Step = 0.0625f;

    /// <summary>The number of triangles of a road. The shader needs it to find the tip at the end, which it draws differently.</summary>
    static readonly int triangles = ShaderValue.Id("_Triangles");

    readonly WorldMapPainter worldPainter;
    readonly WorldMapGenerator worldGen;
    readonly Material? roadStoneMat;
    readonly Material? pathMat;
    readonly SceneObject root;
    readonly List<Mesh> meshes = [];
    SceneObject? roads;

    public MapRoad(WorldMapPainter worldPainter, WorldMapGenerator worldGen)
    {
        (this.worldPainter, this.worldGen) = (worldPainter, worldGen);
        roadStoneMat = RM.GetInstance().LoadResource<Material>(StoneRoad);
        pathMat = RM.GetInstance().LoadResource<Material>(Path);
        root = new SceneObject("MapRoad", worldPainter.mapRoot!.Transform);
    }

    /// <summary>A coroutine that replaces all roads with those of the grid.</summary>
    /// <param name="offline">Whether a tool calls this. Otherwise, it takes a frame longer.</param>
    /// <param name="combineMesh">Whether to combine the roads in one mesh, for tools.</param>
    public IEnumerator GenerateRoadObject(bool offline, bool combineMesh)
    {
        Destroy();
        roads = new SceneObject("Roads", root.Transform);
        for (int i = 0; i < worldGen.roads.Count; i++)
        {
            GenerateRoad(worldGen.roads[i], i, i < worldGen.roadType.Count ? worldGen.roadType[i] : MapRoadType.StoneRoad);
            if (UtilFunc.CanBYieldReturnNull)
                yield return null;
        }
        if (combineMesh)
            CombineMeshes();
        if (!offline)
            yield return null;
    }

    public void GenerateRoad(List<Vector3> roadPoints, int nameIndex, MapRoadType mapRoadType)
    {
        if (roadPoints.Count == 0)
            return;
        var road = new SceneObject("road" + nameIndex, roads!.Transform);
        road.Transform.LocalScale = new Vector3(WorldMapGenerator.mapScale, 1, WorldMapGenerator.mapScale);
        road.Transform.Position = worldGen.TileToWorld(0, 0);
        var renderer = AddRenderer(road);
        renderer.Material = mapRoadType == MapRoadType.StoneRoad ? roadStoneMat : pathMat;
        renderer.SortingOrder = WorldMapPainter.SORTING_ORDER_ROAD + nameIndex;
        GenerateRoadMesh(renderer.Mesh!, roadPoints, Width);
        SetTriangleCount(renderer, 0, renderer.Mesh!);
        worldPainter.roadDict[road] = roadPoints;
    }

    /// <returns>The same mesh. With fewer than two points, it stays unchanged, and null is returned.</returns>
    public static Mesh? GenerateRoadMesh(Mesh mesh, List<Vector3> points, float width)
    {
        if (points.Count < 2)
            return null;
        var curve = CurvePoints(points, Step);
        int last = curve.Count - 1;
        mesh.Clear();
        mesh.Reserve(2 * curve.Count + 2, 6 * curve.Count);
        AddVertex(mesh, curve[0] - (curve[1] - curve[0]).Normalized() * Tip, 0.5f, 0.25f);
        AddTriangle(mesh, 0, 1, 2);
        for (int i = 0; i <= last; i++)
        {
            var before = i > 0 ? curve[i] - curve[i - 1] : Vector3.Zero;
            var after = i < last ? curve[i + 1] - curve[i] : Vector3.Zero;
            var along = (before + after).Normalized();
            var side = new Vector3(-along.Z, 0, along.X);
            float straight = i == 0 || i == last ? 1 : MathF.Max(0, Vector3.Dot(after.Normalized(), before.Normalized()));
            float distance = i * Step;
            float half = (width + Swell * straight * MathF.Sin(distance * MathF.PI / 2)) / 2;

            // Every second repetition is mirrored, so that the edges match.
            float v = 1 - MathF.Abs(distance % 2 - 1);
            AddVertex(mesh, curve[i] + side * half, 0, v);
            AddVertex(mesh, curve[i] - side * half, 1, v);
            int row = 2 * i + 1;
            if (i == last)
                break;
            AddTriangle(mesh, row, row + 2, row + 1);
            AddTriangle(mesh, row + 1, row + 2, row + 3);
        }
        var tip = curve[last] + (curve[last] - curve[last - 1]).Normalized() * Tip;
        AddVertex(mesh, tip, 0.5f, points.Count % 2 == 0 ? 0.75f : 0.25f);
        AddTriangle(mesh, 2 * last + 1, 2 * last + 3, 2 * last + 2);
        mesh.Changed();
        return mesh;
    }

    /// <summary>A smooth curve through all points. One or two points are returned unchanged.</summary>
    public static List<Vector3> CurvePoints(List<Vector3> points, float step)
    {
        if (points.Count <= 2)
            return points;
        var curve = new List<Vector3>((int)((points.Count - 1) / step) + 1);
        for (int i = 0; i < points.Count - 1; i++)
        {
            var (from, to) = (points[i], points[i + 1]);
            var leave = (to - from).Normalized();
            var arrive = i + 2 < points.Count ? (points[i + 2] - to).Normalized() : leave;
            for (float t = 0; t < 1; t += step)
            {
                float rest = 1 - t;
                curve.Add(
                    rest * rest * rest * from + 3 * t * rest * rest * (from + Bend * leave)
                    + 3 * t * t * rest * (to - Bend * arrive) + t * t * t * to);
            }
        }
        curve.Add(points[^1]);
        return curve;
    }

    /// <summary>Combines all roads in one mesh with a submesh for each.</summary>
    public void CombineMeshes()
    {
        var roadRenderer = AddRenderer(roads!);
        roadRenderer.SortingOrder = WorldMapPainter.SORTING_ORDER_ROAD;
        foreach (var road in worldPainter.roadDict.Keys)
        {
            var renderer = road.Get<MeshRenderer>()!;
            roadRenderer.Mesh!.AddSubMesh(renderer.Mesh!, road.Transform.World * roads!.Transform.FromWorld);
            SetTriangleCount(roadRenderer, roadRenderer.Materials.Count, renderer.Mesh!);
            roadRenderer.Materials.Add(renderer.Material);
            road.Active = false;
        }
        roadRenderer.Mesh!.Changed();
    }

    public MapRoadType TypeOf(SceneObject road) =>
        road.Get<MeshRenderer>()!.Material == roadStoneMat ? MapRoadType.StoneRoad : MapRoadType.Path;

    public void Destroy()
    {
        roads?.DestroyNow();
        roads = null;
        worldPainter.roadDict.Clear();
        meshes.ForEach(mesh => mesh.Dispose());
        meshes.Clear();
    }

    MeshRenderer AddRenderer(SceneObject road)
    {
        var renderer = road.Add<MeshRenderer>();
        renderer.Mesh = new Mesh();
        meshes.Add(renderer.Mesh);
        return renderer;
    }

    static void SetTriangleCount(MeshRenderer renderer, int slot, Mesh road) => renderer.Values(slot).Set(triangles, road.IndexCount / 3);

    static void AddVertex(Mesh mesh, Vector3 position, float u, float v) =>
        mesh.Vertices[mesh.VertexCount++] = new Vertex(position, new Vector2(u, v));

    static void AddTriangle(Mesh mesh, int a, int b, int c)
    {
        mesh.Indices[mesh.IndexCount++] = (uint)a;
        mesh.Indices[mesh.IndexCount++] = (uint)b;
        mesh.Indices[mesh.IndexCount++] = (uint)c;
    }
}
