using Engine;
using Game;
using Tovrin;

namespace Inventorys;

// The existing bags, and the conversion between the slots of client and server.
public sealed partial class InventoryLookup
{
    /// <summary>The equipment slot of the bag that the player wears. All of the player's bags are shown with its name.</summary>
    const int LabelSlot = 4;

    /// <summary>The existing bags, by owner, then by the client's type of bag.</summary>
    readonly Dictionary<int, Dictionary<bag_type, InventoryIndexNode>> bagLookup = new(128);

    readonly List<bag_type> tempBagTypeLst = [];

    /// <summary>Updates the bags in the message. Others stay as they are.</summary>
    public void SetInventorySelfMessage(Server_All_Bag_Ntf ps)
    {
        if (!bagLookup.TryGetValue(ps.OwnerObjid, out var bags))
            bagLookup[ps.OwnerObjid] = bags = [];
        var (name, icon) = LabelOf(ps.OwnerObjid);
        if (ps.Bagtypelist.Count == 0)
            UpdateBag(ps.Type, part: null, first: 0, last: 0, ps.Maxsize);
        foreach (var part in ps.Bagtypelist)
            UpdateBag(GetClientBagType(ps.Type, part.Baytype), part.Baytype, part.Minidx, part.Maxidx, part.Maxidx - part.Minidx + 1);

        void UpdateBag(bag_type client, mainbag_type? part, int first, int last, int size)
        {
            if (!bags.TryGetValue(client, out var bag))
                bags[client] = bag = new InventoryIndexNode();
            (bag.MainBagType, bag.SubBagType, bag.StartIndex, bag.EndIndex) = (ps.Type, part, first, last);
            (bag.MaxSize, bag.Name, bag.IconName) = (size, name, icon);
        }
    }

    /// <summary>The client's bags that the message refers to. The next call reuses the returned list.</summary>
    public List<bag_type> GetClientBagTypeLst(Server_All_Bag_Ntf ps)
    {
        tempBagTypeLst.Clear();
        if (ps.Bagtypelist.Count == 0)
            tempBagTypeLst.Add(ps.Type);
        foreach (var part in ps.Bagtypelist)
            tempBagTypeLst.Add(GetClientBagType(ps.Type, part.Baytype));
        return tempBagTypeLst;
    }

    public bool HasBagType(Server_All_Bag_Ntf? ps, bag_type bagType) => ps != null && GetClientBagTypeLst(ps).Contains(bagType);

    /// <summary>Converts a slot of the server to one of the client.</summary>
    /// <exception cref="InvalidOperationException">The owner has no such slot.</exception>
    public void GetClientItemBagMsg(int ownerObjId, bag_type webType, int webIndex, out bag_type clientBagType, out int clientIndex)
    {
        if (!TryGetClientSlot(ownerObjId, webType, webIndex, out clientBagType, out clientIndex))
            throw new InvalidOperationException(NoSlot(ownerObjId, webType, webIndex));
    }

    /// <summary>Converts a slot of the client to one of the server.</summary>
    /// <exception cref="InvalidOperationException">The owner has no such bag.</exception>
    public void GetWebItemBagMsg(
        int ownerObjId, bag_type clientBagType, int clientItemIndex, out bag_type webBagType, out int webIndex)
    {
        var bag = GetInventoryMsg(clientBagType, ownerObjId) ?? throw new InvalidOperationException(
            $"{NoBag(ownerObjId, clientBagType)},ClientIndex:{clientItemIndex}");
        (webBagType, webIndex) = (bag.MainBagType, clientItemIndex + bag.Offset);
    }

    /// <summary>The first free slot in a bag of the client, as the server counts; -1 if the bag is full.</summary>
    /// <exception cref="InvalidOperationException">The owner has no such bag.</exception>
    public void GetEmptyWebItemBagMsg(int ownerObjId, bag_type clientBagType, out bag_type webBagType, out int webIndex)
    {
        var bag = GetInventoryMsg(clientBagType, ownerObjId)
            ?? throw new InvalidOperationException(NoBag(ownerObjId, clientBagType));
        FilterSpecificItems(FindItem_OwnerId_Bagtype, GetConditionItem(ownerObjId, clientBagType));
        var taken = tempItemIdLst.Select(id => lookup[id].Index).ToHashSet();
        int free = Enumerable.Range(1, bag.MaxSize).FirstOrDefault(index => !taken.Contains(index));
        (webBagType, webIndex) = (bag.MainBagType, free == 0 ? -1 : free + bag.Offset);
    }

    public InventoryIndexNode? GetInventoryMsg(bag_type type, int ownerObjId) =>
        bagLookup.GetValueOrDefault(ownerObjId)?.GetValueOrDefault(type);

    public void RemoveBagMsg(int ownerObjId, bag_type clientType)
    {
        if (!bagLookup.TryGetValue(ownerObjId, out var bags))
            return;
        bags.Remove(clientType);
        if (bags.Count == 0)
            bagLookup.Remove(ownerObjId);
    }

    /// <summary>Like <see cref="GetClientItemBagMsg"/>, but an invalid slot is only logged.</summary>
    internal bool FindClientSlot(int ownerObjId, bag_type webType, int webIndex, out bag_type clientType, out int clientIndex)
    {
        bool found = TryGetClientSlot(ownerObjId, webType, webIndex, out clientType, out clientIndex);
        if (!found)
            Log.Error(NoSlot(ownerObjId, webType, webIndex));
        return found;
    }

    /// <summary>"This slot doesn't exist"</summary>
    static string NoSlot(int owner, bag_type type, int index) =>
        $"无法解析背包信息。。OwnerObjid:{owner},WebBagType:{type},WebItemIndex:{index}";

    /// <summary>"This bag doesn't exist"</summary>
    static string NoBag(int owner, bag_type type) => $"找不到这个背包，你看看是不是传错了：OwnerObjId{owner},BagType:{type}";

    static bag_type GetClientBagType(bag_type mainType, mainbag_type? subType) => subType switch
    {
        null => mainType,
        mainbag_type.TypeMain => bag_type.Inventorybag,
        mainbag_type.TypePet => bag_type.PetBag,
        _ => bag_type.Invalid,
    };

    bool TryGetClientSlot(int owner, bag_type webType, int webIndex, out bag_type clientType, out int clientIndex)
    {
        (clientType, clientIndex) = (bag_type.Invalid, 0);
        if (GetInventoryMsg(webType, owner) is not { } bag)
            return false;
        if (bag.SubBagType == null)
        {
            (clientType, clientIndex) = (bag.MainBagType, webIndex);
            return true;
        }
        foreach (var part in bagLookup[owner].Values)
        {
            if (part.MainBagType != bag.MainBagType || part.SubBagType == null || webIndex < part.StartIndex || webIndex > part.EndIndex)
                continue;
            (clientType, clientIndex) = (GetClientBagType(part.MainBagType, part.SubBagType), webIndex - part.Offset);
            return true;
        }
        return false;
    }

    /// <summary>The player's bags are named after the bag that the player wears, and those of other units after the unit.</summary>
    (string Name, string Icon) LabelOf(int ownerObjId)
    {
        var units = GameApp.Instance.UnitManager;
        if (units.GetUnitByObjId((uint)ownerObjId) is not { Alive: true } owner)
            return ("", "");
        if (owner != units.Self)
            return (owner.Data.Name, "");
        return Worn(ownerObjId, LabelSlot) is { } bag ? (LanguageManager.Instance.GetText(bag.Name), bag.IconName) : ("", "");
    }
}
