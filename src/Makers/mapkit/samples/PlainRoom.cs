using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>An empty floor with a mat at each door, for testing a dungeon that has no rooms of its own yet.</summary>
[RoomType("Plain", isDefault: true), TypeTree("Plain", "English"), TypeTree("空白", "Chinese")]
[Description("只有地板和门。", "Chinese"), Description("A bare floor with doors.", "English")]
public class PlainRoom : DungeonRoom
{
    /// <summary>The size of a door. It is high enough to notice players who are still dropping to the ground.</summary>
    static readonly Vector3 door = new(1, 2 * GKMapMapBase.PERSON_INIT_OFFSET, 3);

    static Sprite? white;

    public override float Width => 16;

    public override SceneObject ShowRoom() => new("Room");

    public override SceneObject? ShowTerrain() => CreateFlatObject("Floor", -2, new Vector2(Width), roomType switch
    {
        DungeonRoomType.Pre => new Color(0.55f, 0.66f, 0.45f),
        DungeonRoomType.Boss => new Color(0.66f, 0.36f, 0.32f),
        DungeonRoomType.End => new Color(0.85f, 0.72f, 0.4f),
        DungeonRoomType.Hide => new Color(0.4f, 0.42f, 0.55f),
        _ => new Color(0.62f, 0.56f, 0.5f),
    });

    public override SceneObject ShowDoor(DirType dir, Vector3 dirOffset)
    {
        var doorObject = new SceneObject($"Door {dir}");
        doorObject.Transform.Position = dirOffset * Width;
        doorObject.Transform.LocalScale = dirOffset.X == 0 ? new Vector3(door.Z, door.Y, door.X) : door;
        var mat = CreateFlatObject("Mat", -1, Vector2.One, new Color(0.3f, 0.22f, 0.2f));
        mat.Transform.SetParent(doorObject.Transform, keepWorldPlace: false);
        return doorObject;
    }

    /// <param name="order">Negative, so that figures are drawn on top.</param>
    static SceneObject CreateFlatObject(string name, int order, Vector2 size, Color color)
    {
        white ??= CreateWhiteSprite();
        var flatObject = new SceneObject(name);
        flatObject.Transform.EulerAngles = new Vector3(90, 0, 0);
        var renderer = flatObject.Add<SpriteRenderer>();
        (renderer.Sprite, renderer.Size, renderer.Color, renderer.SortingOrder) = (white, size, color, order);
        return flatObject;
    }

    static Sprite CreateWhiteSprite()
    {
        var picture = Screen.Gpu.CreateTexture(1, 1, TextureKind.Color, TextureWrap.Clamp, smooth: false, [255, 255, 255, 255]);
        return new Sprite(picture, picture.Area);
    }
}
