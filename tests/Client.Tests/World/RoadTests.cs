/*
 * Tests the meshes that MapRoad builds from the points of a road: their size, their width and the
 * limit below which there is none. Straight supplies points one unit apart, so the expected
 * numbers can be calculated.
 */
using System.Numerics;
using Engine.Graphics;

namespace Game.Tests;

public sealed class RoadTests
{
    /// <summary>
    /// A mesh is a strip between two tips. Two points give 1 + 2 * 2 + 1 = 6 vertices. Three give 1
    /// + 2 * 32 + 2 + 1 = 68. A strip has two triangles fewer than vertices, so 68 need 66 * 3 =
    /// 198 indices.
    /// </summary>
    [Theory]
    [InlineData(2, 6, 12, 0.75f)]
    [InlineData(3, 68, 198, 0.25f)]
    public void RoadMesh_IsOnlySmoothWithThreeOrMorePoints(int points, int vertices, int indices, float lastV)
    {
        var mesh = new Mesh();
        Assert.Same(mesh, MapRoad.GenerateRoadMesh(mesh, Straight(points), 0.8f));
        Assert.Equal((vertices, indices), (mesh.VertexCount, mesh.IndexCount));
        Assert.Equal(lastV, mesh.Vertices[vertices - 1].Uv.Y);
        Assert.All(mesh.Indices.AsSpan(0, indices).ToArray(), index => Assert.InRange(index, 0u, (uint)vertices - 1));
    }

    [Fact]
    public void StraightRoad_VariesItsWidth()
    {
        var mesh = MapRoad.GenerateRoadMesh(new Mesh(), Straight(5), 0.8f)!;
        // The width swings by 0.25 around the given 0.8 and repeats after four segments.
        foreach (var (segment, width) in new[] { (0, 0.8f), (1, 1.05f), (2, 0.8f), (3, 0.55f) })
        {
            // After the vertex of the tip, each segment has 16 pairs of vertices.
            int left = 1 + segment * 16 * 2;
            Assert.Equal(width, Vector3.Distance(mesh.Vertices[left].Position, mesh.Vertices[left + 1].Position), 3);
        }
    }

    [Fact]
    public void SinglePoint_MakesNoRoad() => Assert.Null(MapRoad.GenerateRoadMesh(new Mesh(), Straight(1), 0.8f));

    static List<Vector3> Straight(int points) => [.. Enumerable.Range(0, points).Select(i => new Vector3(i, 0, 0))];
}
