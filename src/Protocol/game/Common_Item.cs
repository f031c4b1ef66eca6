using Google.Protobuf.Collections;

namespace Tovrin;

/// <summary>What players can do with an item, as ids of actions.</summary>
public interface IInventoryItemActions
{
    void SetActions(RepeatedField<Com_Actions> actions_);

    bool CanAction(int action);

    /// <summary>The actions that are possible now, alone or with a unit nearby. Always returns the same list object.</summary>
    List<int> GetActionList();

    /// <summary>The actions that need a suitable unit nearby.</summary>
    List<int> GetDymaticActionLst();

    /// <summary>All actions, even if they aren't possible now.</summary>
    List<int> GetNoFilterActionList();

    void Destroy();
}

// Members that scripts need besides the fields of the message. They are neither sent nor compared.
public sealed partial class Common_Item
{
    const string NoName = "缺失名字"; // "Missing name"

    IInventoryItemActions? actions;

    /// <summary>Creates the object that sorts an item's actions. Set by the client.</summary>
    public static Func<IInventoryItemActions>? MakeActions { private get; set; }

    /// <summary>The displayed name.</summary>
    public string? Name { get; set; }

    /// <summary>The unit that owns the bag.</summary>
    public int OwnerObjId { get; set; }

    public bag_type BagType { get; private set; }

    /// <summary>Always null. Use <see cref="PrefabName"/>.</summary>
    public string? Prefab => null;

    /// <summary>Empty until <see cref="Clone(Common_Item)"/> is called.</summary>
    public IInventoryItemActions Actions
    {
        get => actions ??= MakeActions!();
        set => actions = value;
    }

    public static string NameOr(string? name) => string.IsNullOrEmpty(name) ? NoName : name;

    public static string IconOr(string? icon, string prefab) => string.IsNullOrEmpty(icon) ? prefab : icon;

    /// <summary>Copies another item, including the members that aren't in the schema.</summary>
    public void Clone(Common_Item item)
    {
        ArgumentNullException.ThrowIfNull(item);
        if (item != this)
        {
            var unknown = _unknownFields;
            ResetFields();
            MergeFrom(item);
            (_unknownFields, Name, OwnerObjId) = (unknown, item.Name, item.OwnerObjId);
        }
        BagType = Type;
        Actions.SetActions(Acions);
    }

    /// <summary>Copies an item in a unit's bag.</summary>
    /// <param name="type_">Ignored. The item contains the type of its bag.</param>
    public void SetItemData(bag_type type_, int ownerObjId_, Common_Item item)
    {
        Clone(item);
        (Name, IconName, OwnerObjId) = (NameOr(item.ShowName), IconOr(item.IconName, item.PrefabName), ownerObjId_);
    }

    /// <summary>Changes a field.</summary>
    /// <param name="fieldNum">The field's number in the schema. Unknown numbers are ignored.</param>
    public void RefreshField(int fieldNum, int intVal, string? strVal)
    {
        switch (fieldNum)
        {
            case IndexFieldNumber: Index = intVal; break;
            case GettimeFieldNumber: Gettime = intVal; break;
            case NumFieldNumber: Num = intVal; break;
            case TemplateidFieldNumber: Templateid = intVal; break;
            case UseleftFieldNumber: Useleft = intVal; break;
            case FreshFieldNumber: Fresh = intVal; break;
            case FreshSpeedFieldNumber: FreshSpeed = intVal; break;
            case IswetFieldNumber: Iswet = intVal != 0; break;
            case IsuseleftFieldNumber: Isuseleft = intVal != 0; break;
            case PrefabNameFieldNumber: PrefabName = strVal; break;
            case IconNameFieldNumber: IconName = IconOr(strVal, PrefabName); break;
            case ShowNameFieldNumber: Name = NameOr(strVal); break;
            case EquipSlotFieldNumber: EquipSlot = intVal; break;
            case SkillcdFieldNumber: Skillcd = intVal; break;
            case BagOwnerGidFieldNumber: BagOwnerGid = intVal; break;
            case GlobalitemTemplateidFieldNumber: GlobalitemTemplateid = intVal; break;
        }
    }

    partial void OnClear() => (Name, OwnerObjId, BagType, actions) = (null, 0, bag_type.Invalid, null);
}
