namespace Game;

/// <summary>The floor of a room inside a house.</summary>
public sealed class MeshDrawFloor() : RoomSurface("Interior/1000/Material/InteriorFloor.mat")
{
    protected override void AddSquares() =>
        AddSquare(new(-width, 0, -deepth), new(-width, 0, deepth), new(width, 0, deepth), new(width, 0, -deepth));
}
