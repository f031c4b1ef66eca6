/*
 * Builds the messages that a server would send for new units, and passes them to the level's unit
 * manager. Creature makes the part that all units share: a number, a figure, and properties for
 * place, direction, health and shadow. Furnish adds an account, clothes and a hair color to those
 * of the visitors, and Appear creates the units. The visitors stand in one row, with the animals
 * in another behind them.
 */
using System.Numerics;
using Game;
using Tovrin;
using ValueType = Tovrin.ValueType;

namespace Play.Scenes;

/// <summary>Players with different looks among the valley's animals, created from server messages.</summary>
public sealed class Visitors : LevelScene
{
    /// <summary>The clothes of each visitor: the columns Part and ID of the table Resavatarpart.</summary>
    static readonly (uint Part, uint Wears)[][] wardrobe =
    [
        [(1, 11), (7, 71)],
        [(1, 12), (6, 61), (7, 72)],
        [(1, 13), (6, 63), (7, 73)],
        [(1, 11), (5, 51), (6, 62), (7, 72)],
    ];

    /// <summary>
    /// Has the same order as the wardrobe. A new visitor needs an entry in both, or the index in
    /// Furnish is out of range.
    /// </summary>
    static readonly (int R, int G, int B)[] hair = [(112, 66, 40), (224, 170, 84), (60, 50, 48), (170, 70, 50)];

    static readonly string[] animals = ["dockhare", "bramblehog", "mossback", "barleytail", "gloombell"];

    /// <summary>
    /// Counts visitors and animals together. Creature raises it before use, so the first unit has
    /// the number 1.
    /// </summary>
    uint lastId;

    protected override string Map => "valley";

    protected override void Furnish(WorldMapManager map)
    {
        // Equals the UserId of the first visitor, which makes that one the player's own.
        GameApp.Instance.GameData.Self.SelfUserId = 1;
        for (int i = 0; i < wardrobe.Length; i++)
        {
            // "halvek" is the figure of all players, and "player_nude" is the body under their clothes.
            var visitor = Creature("halvek", new Vector3(i * 2.2f - 3.3f, 0, 0), turn: i * 90);
            // Still the number of this visitor, as long as no other call of Creature comes in
            // between.
            visitor.UserId = lastId;
            visitor.Animupdate = new Server_AnimState_Update { ObjId = lastId, Build = "player_nude" };
            visitor.Prop.Avatar = new Avatar { ModId = 1 };
            foreach (var (part, wears) in wardrobe[i])
                visitor.Prop.Avatar.Avatarlist.Add(new AvatarSkin { Part = part, Value = wears });
            visitor.Prop.Avatar.Avatarcolor.Add(new AvatarColor { Part = 1, R = hair[i].R, G = hair[i].G, B = hair[i].B });
            Appear(visitor);
        }
        for (int i = 0; i < animals.Length; i++)
            Appear(Creature(animals[i], new Vector3(i * 2.4f - 5, 0, 3), turn: i * 60));
    }

    /// <summary>
    /// The zeros aren't the unit's place, which Creature has written into the properties.
    /// </summary>
    static void Appear(Common_Creature creature) =>
        GameApp.Instance.LevelManager!.CreateUnit(creature, LevelUnitManager.NoDrop, x: 0, y: 0, z: 0);

    /// <param name="position">X points to the right of the screen, Z away from the camera.</param>
    Common_Creature Creature(string kind, Vector3 position, int turn)
    {
        // Turns the rows by 45 degrees to line up with the screen: (0, 0, 3) becomes about (2.12,
        // 0, 2.12).
        position = Vector3.Transform(position, Quaternion.CreateFromAxisAngle(Vector3.UnitY, float.DegreesToRadians(45)));
        // Initializers run in the order in which they are written, so Prop gets the number that
        // was just raised.
        var creature = new Common_Creature { UserObjId = ++lastId, Prefab = kind, Prop = new Server_Prop { ObjId = lastId } };
        (ValueType, float)[] values =
        [
            (ValueType.PropPosX, position.X * 100),
            (ValueType.PropPosZ, position.Z * 100),
            (ValueType.PropRotation, turn),
            (ValueType.PropFaced, (int)FACEING_MODEL.FACING_MODEL_FOUR),
            (ValueType.PropHealthCurrent, 100),
            (ValueType.PropShadowsize, 200),
        ];
        // Properties are whole numbers. Positions are multiplied by 100 before the cast drops the
        // fraction, so 2.1213 is sent as 212.
        foreach (var (type, value) in values)
            creature.Prop.PropertyInt.Add(new Property_Info_int { Type = type, Value = (int)value });
        return creature;
    }
}
