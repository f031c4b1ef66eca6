using System.Numerics;
using PallixResource;
using Tovrin;

namespace Game;

/// <summary>The data of a unit: the server's record, and values derived from it.</summary>
[ForScripts]
public sealed partial class UnitData : ObjectPoolItem<UnitData>
{
    const int WeaponSlot = 1;

    Resattribute? attribute;
    bool attributeKnown;
    Resstructure_template? structure;
    bool structureKnown;
    InventoryContainer? bags;

    public UnitData()
    {
        Prop = new PropData { OwnerUnitData = this };
        Reset();
    }

    public PropData Prop { get; }

    /// <summary>Created on demand, because most units have no items.</summary>
    public InventoryContainer BagContainer => bags ??= new InventoryContainer();

    /// <summary>Not used by the game. Scripts can store a name here.</summary>
    public string DataName { get; set; } = "";

    public long UserId { get; set; }

    /// <summary>The unit's id on the server and in the client.</summary>
    public uint UserObjId { get; set; }

    public UnitType Type { get; set; }

    public NewUnitType NewType { get; set; }

    public string Name { get; set; } = "";

    /// <summary>The name of the unit's template, by which the config tables refer to it.</summary>
    public string Prefab { get; set; } = "";

    public string Build { get; set; } = "";

    public string Bank { get; set; } = "";

    /// <summary>The prefab's default build.</summary>
    public string RawBuild { get; set; } = "";

    /// <summary>The prefab's default bank.</summary>
    public string RawBank { get; set; } = "";

    public string ResPrefabPath { get; set; } = "";

    /// <summary>The files that its animations need, in lower case.</summary>
    public List<string> AssetsAnim { get; } = [];

    /// <summary>The name of the unit's state, such as that of an open door.</summary>
    public string PrefabState { get; set; } = "";

    public string PrefabStateAudio { get; set; } = "";

    /// <summary>1 if the unit carries a heavy load.</summary>
    public int BodyState { get; set; }

    public FACEING_MODEL FACEING { get; set; }

    /// <summary>One of <see cref="UnitSkinBase.ORI_TYPE"/>.</summary>
    public uint ANIM_ORIENTATION { get; set; }

    /// <summary>For scripts: moves the figure away from the camera by this many steps.</summary>
    public int AnimOffset { get; set; }

    public float AnimScaleX { get; set; }

    public float AnimScaleY { get; set; }

    public float AnimScaleZ { get; set; }

    /// <summary>The unit that carries this one; 0 if there is none.</summary>
    public uint OwnerID { get; set; }

    public string OwnerSymbols { get; set; } = "";

    public Vector3 OwnerOffset { get; set; }

    public bool IsSummon { get; set; }

    public uint SummonFatherUserID { get; set; }

    public string SummonFatherName { get; set; } = "";

    public int FightCamp { get; set; }

    public bool FightState { get; set; }

    /// <summary>1 if other players can't see the unit.</summary>
    public int InvisableCamp { get; set; }

    /// <summary>The colour in which enemies see the unit; 0 for none.</summary>
    public int ColorCamp { get; set; }

    public int GhostFlag { get; set; }

    /// <summary>Flags from <see cref="UnitCompFlag"/>.</summary>
    public int CreatureCompomentsDetail { get; set; }

    public int MoistureStatus { get; set; }

    /// <summary>1 for a player who visits someone else's home.</summary>
    public int IsVisitor { get; set; }

    public bool IsAnimal { get; set; }

    public bool IsBoss { get; set; }

    public bool IsGround { get; set; }

    public bool CanClick { get; set; }

    public uint TemplateId { get; set; }

    public uint SceneTemplateId { get; set; }

    public int NpcConfigId { get; set; }

    /// <summary>The unit that this one depends on; 0 if there is none.</summary>
    public uint PrevObjId { get; set; }

    /// <summary>The units that depend on this one.</summary>
    public HashSet<uint> NextObjIdList { get; } = [];

    public bool HasTechTree { get; set; }

    public TechTree TechTree { get; } = new();

    public float PhysicsRange { get; set; }

    public float SelectRange { get; set; }

    public int collidersType { get; set; }

    public int collidersMask { get; set; }

    /// <summary>Null if the unit's template has no row.</summary>
    public Resattribute? Resattribute
    {
        get
        {
            if (!attributeKnown && TemplateId != 0)
                (attribute, attributeKnown) = (DBManager.Getinstance().GetResattribute(TemplateId), true);
            return attribute;
        }
    }

    /// <summary>Null if the unit's template has no row.</summary>
    public Resstructure_template? Resstructure_template
    {
        get
        {
            if (!structureKnown && TemplateId != 0)
                (structure, structureKnown) = (DBManager.Getinstance().GetResstructure_template(TemplateId), true);
            return structure;
        }
    }

    /// <summary>The skill of the weapon in the unit's hand, or of its bare hands.</summary>
    public Resskill? WeaponSkill =>
        DBManager.Getinstance().GetResweaponList().GetWeaponSkill(bags?.GetEquip(WeaponSlot)?.Prefab);

    /// <summary>Estimated as the distance within which the pointer selects the unit.</summary>
    public float Height => DBManager.Getinstance().GetResprefabradiusList().GetEntity(Prefab)?.SelectRange ?? SelectRange;

    /// <summary>Also true for units that never had health.</summary>
    public bool IsDied => Prop[ValueType.PropHealthCurrent] < 1;

    /// <summary>Whether the unit blocks the local player.</summary>
    public bool IsColliderType => ((GameApp.Instance.UnitManager.Self?.Data?.collidersType ?? 0) & collidersMask) != 0;

    /// <summary>Returns the folder of a bank, despite the name.</summary>
    public static string GetBuildName(string bank) => $"anim/{bank}/";

    public void UpdateCollidersType(int value) => collidersType = value;

    public void UpdateCollidersMask(int value) => collidersMask = value;

    public override void poolRecycle()
    {
        base.poolRecycle();
        Reset();
        Prop.poolRecycle();
        bags?.ClearInventoryPool();
    }

    void Reset()
    {
        DataName = Name = Prefab = Build = Bank = RawBuild = RawBank = ResPrefabPath = PrefabState = PrefabStateAudio = "";
        OwnerSymbols = SummonFatherName = "";
        (UserId, UserObjId, Type, NewType) = (0, 0, 0, NewUnitType.UnKnown);
        (TemplateId, SceneTemplateId, PrevObjId, OwnerID, SummonFatherUserID, ANIM_ORIENTATION) = (0, 0, 0, 0, 0, 0);
        BodyState = AnimOffset = FightCamp = InvisableCamp = ColorCamp = GhostFlag = CreatureCompomentsDetail = 0;
        MoistureStatus = IsVisitor = NpcConfigId = collidersType = collidersMask = 0;
        IsSummon = FightState = IsAnimal = IsBoss = IsGround = CanClick = HasTechTree = false;
        FACEING = FACEING_MODEL.FACING_MODEL_TWO;
        AnimScaleX = AnimScaleY = AnimScaleZ = 100;
        PhysicsRange = SelectRange = 0;
        OwnerOffset = Vector3.Zero;
        TechTree.Clear();
        AssetsAnim.Clear();
        actions.Clear();
        bubbleActions.Clear();
        NextObjIdList.Clear();
        (attribute, attributeKnown, structure, structureKnown) = (null, false, null, false);
    }
}
