using System.Numerics;
using Game;
using Tovrin;
using ValueType = Tovrin.ValueType;

namespace Play.Scenes;

/// <summary>Figures with lanterns at night: an effect that follows a part of the animated figure, such as the hand.</summary>
public sealed class Lanterns : LevelScene
{
    /// <summary>Figures, and the part of each that holds the lantern. "halvek" is the player's figure.</summary>
    static readonly (string Kind, string Symbol)[] carriers = [("halvek", "hand"), ("villager", "hand"), ("gloombell", "cap")];

    protected override string Map => "valley";

    protected override day_night_type TimeOfDay => day_night_type.Night;

    protected override void Furnish(WorldMapManager map)
    {
        GameApp.Instance.GameData.Self.SelfUserId = 1;
        for (int i = 0; i < carriers.Length; i++)
        {
            var carrier = Creature((uint)i + 1, carriers[i].Kind, new Vector2(3 * i, -3 * i));
            GameApp.Instance.LevelManager!.CreateUnit(carrier, LevelUnitManager.NoDrop, x: 0, y: 0, z: 0);
            UtilFunc.CreateJanimEffect(GameApp.Instance.UnitManager.GetUnitByObjId(carrier.UserObjId)!, "glimmer", carriers[i].Symbol);
        }
    }

    static Common_Creature Creature(uint id, string kind, Vector2 position)
    {
        var creature = new Common_Creature { UserId = id, UserObjId = id, Prefab = kind, Prop = new Server_Prop { ObjId = id } };
        (ValueType, float)[] values =
            [(ValueType.PropPosX, position.X * 100), (ValueType.PropPosZ, position.Y * 100), (ValueType.PropHealthCurrent, 100)];
        foreach (var (type, value) in values)
            creature.Prop.PropertyInt.Add(new Property_Info_int { Type = type, Value = (int)value });
        return creature;
    }
}
