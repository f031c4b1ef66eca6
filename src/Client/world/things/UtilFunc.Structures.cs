/*
 * Builds records for structures and hands them to the current level, which creates the units.
 * SetStructure fills in what all structures share. CreateStructure then adds the collision radius
 * and type, while CreateStructureChild adds the owner and the offset from it, and both end in
 * Create. CreateLocalStructure wraps CreateStructure with a new local id and returns the unit.
 */
using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>Creates units without the server, from the same kind of record that it sends.</summary>
public static partial class UtilFunc
{
    const int DefaultCollidesType = -1;

    /// <summary>Positions in server messages are in hundredths of a world unit.</summary>
    const float MessageUnits = 100;

    /// <summary>
    /// Only builds the record; nothing appears until it goes to Create. The index becomes the id of
    /// both the unit and its properties.
    /// </summary>
    public static Common_Creature SetStructure(string name, Vector3 position, uint index, int orientation)
    {
        var creature = new Common_Creature
        {
            CollidesMask = MapColliders.COLLISION_CHARACTERS,
            CollidesType = MapColliders.COLLISION_OBSTACLES,
            Prefab = name,
            UserObjId = index,
            Orientation = orientation,
            Prop = new Server_Prop { ObjId = index },
        };
        // Without a level, the camera's rotation counts as 0. The remainder drops full turns: 405
        // becomes 45, and the property below gets 45 - 270 = -225.
        int cameraRotation = (int)(GameApp.Instance.LevelManager?.CameraTargetRotation ?? 0) % 360;
        // The cast cuts off anything finer than a hundredth, so 1.239 becomes 123.
        AddProperty(creature.Prop, ValueType.PropPosX, (int)(position.X * MessageUnits));
        AddProperty(creature.Prop, ValueType.PropPosY, (int)(position.Y * MessageUnits));
        AddProperty(creature.Prop, ValueType.PropPosZ, (int)(position.Z * MessageUnits));
        AddProperty(creature.Prop, ValueType.PropFaced, (int)FACEING_MODEL.FACING_MODEL_EIGHT);
        AddProperty(creature.Prop, ValueType.PropRotation, cameraRotation - 270); // The structure faces the camera.
        // Prefabs without a default look get no Animupdate at all.
        if (DBManager.Getinstance().GetResanimAsset_defaultList().PrefabAnimAsset.GetValueOrDefault(name) is { } look)
        {
            creature.Animupdate = new Server_AnimState_Update { Build = look.Build, Bank = look.Bank };
            creature.Animupdate.Playlist.Add(new Tovrin.AnimState_Play { Animname = look.DefaultAnim, Isloop = true });
        }
        return creature;
    }

    /// <param name="CollidesType">-1 for the default of structures.</param>
    public static void CreateStructure(string name, Vector3 position, uint index, int orientation, int CollidesType)
    {
        var creature = SetStructure(name, position, index, orientation);
        // A prefab without a row in the table gets the radius 0.
        creature.PhysicsRange = (int)(GameApp.Instance.GameData.StaticPrefabsData.colliderRadius.GetValueOrDefault(name) * MessageUnits);
        if (CollidesType != DefaultCollidesType)
            creature.CollidesType = CollidesType;
        Create(creature);
    }

    /// <summary>Creates a structure that only this client has.</summary>
    internal static UnitBase? CreateLocalStructure(string name, Vector3 position)
    {
        var units = GameApp.Instance.UnitManager;
        uint id = units.CreateLocalUnitID();
        CreateStructure(name, position, id, orientation: 0, DefaultCollidesType);
        // CreateStructure returns nothing, so the new unit has to be found by its id.
        return units.GetUnitByObjId(id);
    }

    /// <summary>Creates a structure with a fixed offset from its owner.</summary>
    public static void CreateStructureChild(
        string name, Vector3 offset, uint index, Vector3 ownerPos, int ownerIndex, int orientation)
    {
        // The offset is used twice: with the owner at x = 10 and an offset of 2, the position
        // property is 1200 and OwnerOffset.X is 200.
        var creature = SetStructure(name, ownerPos + offset, index, orientation);
        creature.Owner = ownerIndex;
        creature.OwnerOffset = new position32
        {
            X = (int)(offset.X * MessageUnits),
            Y = (int)(offset.Y * MessageUnits),
            Z = (int)(offset.Z * MessageUnits),
        };
        Create(creature);
    }

    /// <summary>
    /// World types that aren't listed count as sandBox.
    /// </summary>
    public static LevelTypeE ConvertLevelType(WorldType worldType) => worldType switch
    {
        WorldType.WorldHome => LevelTypeE.home,
        WorldType.WorldCommon => LevelTypeE.common,
        WorldType.WorldRoguelikeServer => LevelTypeE.roguelike,
        WorldType.WorldDungeon => LevelTypeE.dungeon,
        WorldType.WorldCamp => LevelTypeE.roguelikeCamp,
        WorldType.WorldTest => LevelTypeE.guide,
        WorldType.WorldHouse => LevelTypeE.interior,
        WorldType.WorldNpchome => LevelTypeE.npcHome,
        _ => LevelTypeE.sandBox,
    };

    /// <summary>
    /// Appends without looking for an earlier entry of the same type, so calling it twice leaves
    /// two entries.
    /// </summary>
    internal static void AddProperty(Server_Prop properties, ValueType type, int value) =>
        properties.PropertyInt.Add(new Property_Info_int { Type = type, Value = value });

    /// <summary>
    /// Without a level, the record is dropped silently.
    /// </summary>
    static void Create(Common_Creature creature) =>
        GameApp.Instance.LevelManager?.CreateUnit(creature, LevelUnitManager.NoDrop, x: 0, y: 0, z: 0);
}
