using System.Numerics;
using Minimap;
using PallixResource;
using Tovrin;

namespace Game;

/// <summary>
/// The signs on the map. Those that stand still and are many are drawn as one picture: see "MiniMapGenerator.Pictures". All
/// others are records, which windows hear of and show by themselves.
/// </summary>
public partial class MiniMapGenerator
{
    const int PlayerPriority = 10;
    const int TaskPriority = 6;

    /// <summary>A task's sign hangs beside whoever it hangs on.</summary>
    static readonly GridPoint beside = new(200, 200);

    readonly ResminimapiconListImp configs = DBManager.Getinstance().GetResminimapiconList();

    /// <summary>By the number of what they stand for.</summary>
    readonly Dictionary<int, MiniMapIcon> movingIcons = [];

    /// <summary>Flags, by their own number.</summary>
    readonly Dictionary<int, MiniMapIcon> markIcons = [];

    /// <summary>Signs of tasks, by whom they hang on.</summary>
    readonly Dictionary<int, MiniMapIcon> npcIcons = [];

    public virtual MiniMapIcon[] MiniMapIconList => [.. markIcons.Values, .. movingIcons.Values, .. npcIcons.Values];

    public MiniMapIcon? GetMapIconById(int id) => movingIcons.GetValueOrDefault(id);

    public void SetMiniMapIconList(List<IconInfo> icons) => icons.ForEach(AddItemToList);

    public virtual void AddItemToList(IconInfo info)
    {
        var type = (MiniMapIcon.IconType)info.Icontype;
        var place = new GridPoint(info.X, info.Z);
        if (type == MiniMapIcon.IconType.Normal)
        {
            AddNormalIcon(place, info.Id, info.Iconname, info.Priority);
            return;
        }
        var set = SetOf(type);
        int key = KeyOf(type, info);
        if (set == movingIcons && key == 0)
            return;
        var known = set?.GetValueOrDefault(key);
        var icon = known ?? ObjectPool<MiniMapIcon>.New();
        if (set != null)
            set[key] = icon;
        if (type == MiniMapIcon.IconType.TaskofNPC)
        {
            place = PlaceOfTask(info.Npcid) ?? place;
            icon.autoSize = false;
            info.Priority = TaskPriority;
        }
        if (type == MiniMapIcon.IconType.Player)
            SeeAround(place);
        icon.SetData(place, info.Iconname, type, info.Priority, info.Id, info.Npcid);
        if (known != null && type == MiniMapIcon.IconType.Flag)
            GameEvents.LevelMsg_OnDeleteIcon.Raise(icon);
        if (known == null || type == MiniMapIcon.IconType.Flag)
            GameEvents.LevelMsg_OnAddIcon.Raise(icon);
        if (type == MiniMapIcon.IconType.QuickInst)
            ObjectPool<MiniMapIcon>.Delete(icon);
    }

    /// <summary>It has moved, or changed. Its number tells which one it is, not where it was.</summary>
    public virtual void UpdateItemFromList(int oldX, int oldZ, IconInfo info)
    {
        if (movingIcons.TryGetValue(info.Id, out var icon))
            icon.SetData(new GridPoint(info.X, info.Z), info.Iconname, (MiniMapIcon.IconType)info.Icontype, info.Priority, info.Id, info.Npcid);
    }

    public virtual void DeleteItemFromList(IconInfo info)
    {
        var type = (MiniMapIcon.IconType)info.Icontype;
        DeleteIcon(type, KeyOf(type, info));
    }

    public void DeleteIcon(MiniMapIcon.IconType type, int id)
    {
        if (type == MiniMapIcon.IconType.Normal)
        {
            RemoveNormalIconById(id);
            return;
        }
        if (SetOf(type) is not { } set || !set.Remove(id, out var icon))
            return;
        if (set == movingIcons)
            DeleteIcon(MiniMapIcon.IconType.TaskofNPC, icon.npcId);
        GameEvents.LevelMsg_OnDeleteIcon.Raise(icon);
        ObjectPool<MiniMapIcon>.Delete(icon);
    }

    /// <summary>Shows something that stands in the world, if the tables have a sign for it.</summary>
    /// <param name="x">In hundredths.</param>
    public void AddIconWithPrefab(string prefab, int x, int z, uint objId)
    {
        if (configs.GetConfigByPrefab(prefab) is { } look)
            AddItemToList(Describe(look, x, z, objId));
    }

    public void DeleteIcon(string prefab, uint objId)
    {
        if (configs.GetConfigByPrefab(prefab) is { } look)
            DeleteItemFromList(Describe(look, 0, 0, objId));
    }

    /// <summary>What the server has told of the whole world. Things that the player sees have their signs already.</summary>
    public void AddStaticIcons()
    {
        foreach (var thing in MiniMapManager.Data)
        {
            var place = new GridPoint((int)(thing.X * 100), (int)(thing.Z * 100));
            if (configs.GetConfigByPrefab(thing.Prefab) is { IconType: (int)MiniMapIcon.IconType.Normal } look && !iconImages.ContainsKey(place))
                AddItemToList(Describe(look, place.x, place.y, 0));
        }
    }

    /// <summary>Where somebody who moves was last, also when he is out of sight; 0,0,0 for who has no sign.</summary>
    public Vector3 GetUnitWorldPosByMinimap(uint objId) =>
        GetMapIconById((int)objId) is { pos: var place } ? new Vector3(place.x, 0, place.y) / 100 : Vector3.Zero;

    /// <summary>Where one of the team is.</summary>
    public void MovePlayerIcon(Server_Instance_Team_Member_Position_Ntf member) => AddItemToList(new IconInfo
    {
        Id = member.Roleid,
        X = member.Position.X,
        Z = member.Position.Z,
        Icontype = (int)MiniMapIcon.IconType.Player,
        Priority = PlayerPriority,
    });

    /// <summary>One of the team has come, at a place not known yet, or is gone.</summary>
    public void OnPlayerStateChange(int roleId, bool onLine)
    {
        DeleteIcon(MiniMapIcon.IconType.Player, roleId);
        if (!onLine)
            return;
        var icon = movingIcons[roleId] = ObjectPool<MiniMapIcon>.New();
        icon.SetData(default, "", MiniMapIcon.IconType.Player, PlayerPriority, roleId, 0);
        GameEvents.LevelMsg_OnAddIcon.Raise(icon);
    }

    /// <summary>Puts the signs of units that move to where these are now.</summary>
    public void RefreshAllMovableIcons()
    {
        foreach (var (id, icon) in movingIcons)
        {
            if (GameApp.Instance.UnitManager.GetUnitByObjId((uint)id) is { Alive: true } unit)
                icon.pos = Hundredths(unit.Skin.Position);
        }
        foreach (var (id, icon) in npcIcons)
        {
            icon.pos = PlaceOfTask(id) ?? icon.pos;
        }
    }

    /// <summary>Near the player one sees what is there, and not what was there once.</summary>
    void RemoveInvalidIconsInsight(Vector3 player)
    {
        RemoveNormalIconsAround(Hundredths(player));
        foreach (var (id, icon) in movingIcons)
        {
            if (icon.type == MiniMapIcon.IconType.NPC && GameApp.Instance.UnitManager.GetUnitByObjId((uint)id) == null)
                DeleteIcon(MiniMapIcon.IconType.NPC, id);
        }
    }

    void DisposeIcons()
    {
        foreach (var set in new[] { movingIcons, markIcons, npcIcons })
        {
            foreach (var icon in set.Values)
                ObjectPool<MiniMapIcon>.Delete(icon);
            set.Clear();
        }
        DisposeNormalIconImage();
    }

    /// <summary>None for those that nobody keeps.</summary>
    Dictionary<int, MiniMapIcon>? SetOf(MiniMapIcon.IconType type) => type switch
    {
        MiniMapIcon.IconType.Flag => markIcons,
        MiniMapIcon.IconType.TaskofNPC => npcIcons,
        MiniMapIcon.IconType.Player or MiniMapIcon.IconType.NPC or MiniMapIcon.IconType.HighLight or MiniMapIcon.IconType.Movable =>
            movingIcons,
        _ => null,
    };

    static int KeyOf(MiniMapIcon.IconType type, IconInfo info) => type == MiniMapIcon.IconType.TaskofNPC ? info.Npcid : info.Id;

    static IconInfo Describe(Resminimapicon look, int x, int z, uint objId) =>
        new() { Iconname = look.Icon, Icontype = look.IconType, Priority = look.Priority, X = x, Z = z, Id = (int)objId };

    /// <summary>Beside the sign of whom it is about, or where that one stands.</summary>
    GridPoint? PlaceOfTask(int npc)
    {
        if (movingIcons.TryGetValue(npc, out var bearer))
            return new GridPoint(bearer.pos.x + beside.x, bearer.pos.y + beside.y);
        return GameApp.Instance.UnitManager.GetUnitByObjId((uint)npc) is { Alive: true } unit ? Hundredths(unit.Skin.Position) : null;
    }

    static GridPoint Hundredths(Vector3 place) => new((int)(place.X * 100), (int)(place.Z * 100));

    void SeeAround(GridPoint place)
    {
        var cell = map.ConvertWorldToCell(new Vector3(place.x, 0, place.y) / 100);
        UnCoverFog(cell.x, cell.y);
    }
}
