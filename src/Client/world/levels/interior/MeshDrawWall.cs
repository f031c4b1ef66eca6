using System.Numerics;

namespace Game;

/// <summary>The back and side walls of a room inside a house. They lean away from the camera, so that the back wall looks higher.</summary>
public sealed class MeshDrawWall() : RoomSurface("Interior/1000/Material/InteriorWall.mat")
{
    public float height { get; set; } = 4;

    /// <summary>The horizontal distance between the lower and upper edges.</summary>
    public float deepthWall { get; set; } = 3;

    protected override void AddSquares()
    {
        var up = new Vector3(0, height, deepthWall);
        Span<Vector3> corners = [new(-width, 0, -deepth), new(-width, 0, deepth), new(width, 0, deepth), new(width, 0, -deepth)];
        for (int i = 1; i < corners.Length; i++)
            AddSquare(corners[i - 1], corners[i - 1] + up, corners[i] + up, corners[i]);
    }
}
