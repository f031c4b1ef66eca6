using System.Numerics;
using Minimap;
using PallixResource;
using Tovrin;

namespace Game;

/// <summary>
/// The icons on the minimap. The many static ones are drawn as one mesh, see MiniMapGenerator.Pictures.cs. Windows receive
/// events about all other icons, and display them.
/// </summary>
public partial class MiniMapGenerator
{
    const int PlayerPriority = 10;
    const int TaskPriority = 6;

    /// <summary>The offset from an NPC's icon to the icon of its task.</summary>
    static readonly GridPoint taskOffset = new(200, 200);

    readonly ResminimapiconListImp configs = DBManager.Getinstance().GetResminimapiconList();

    /// <summary>The icons of moving units, by object or role id.</summary>
    readonly Dictionary<int, MiniMapIcon> movingIcons = [];

    /// <summary>The flags that the player has set, by the id of the flag.</summary>
    readonly Dictionary<int, MiniMapIcon> markIcons = [];

    /// <summary>The icons of tasks, by the id of the NPC.</summary>
    readonly Dictionary<int, MiniMapIcon> npcIcons = [];

    public virtual MiniMapIcon[] MiniMapIconList => [.. markIcons.Values, .. movingIcons.Values, .. npcIcons.Values];

    public MiniMapIcon? GetMapIconById(int id) => movingIcons.GetValueOrDefault(id);

    public void SetMiniMapIconList(List<IconInfo> icons) => icons.ForEach(AddItemToList);

    public virtual void AddItemToList(IconInfo info)
    {
        var type = (MiniMapIcon.IconType)info.Icontype;
        var position = new GridPoint(info.X, info.Z);
        if (type == MiniMapIcon.IconType.Normal)
        {
            AddNormalIcon(position, info.Id, info.Iconname, info.Priority);
            return;
        }
        var set = SetOf(type);
        int key = KeyOf(type, info);
        if (set == movingIcons && key == 0)
            return;
        var existing = set?.GetValueOrDefault(key);
        var icon = existing ?? ObjectPool<MiniMapIcon>.New();
        if (set != null)
            set[key] = icon;
        if (type == MiniMapIcon.IconType.TaskofNPC)
        {
            position = TaskPosition(info.Npcid) ?? position;
            icon.autoSize = false;
            info.Priority = TaskPriority;
        }
        if (type == MiniMapIcon.IconType.Player)
            UncoverAround(position);
        icon.SetData(position, info.Iconname, type, info.Priority, info.Id, info.Npcid);
        if (existing != null && type == MiniMapIcon.IconType.Flag)
            GameEvents.LevelMsg_OnDeleteIcon.Raise(icon);
        if (existing == null || type == MiniMapIcon.IconType.Flag)
            GameEvents.LevelMsg_OnAddIcon.Raise(icon);
        if (type == MiniMapIcon.IconType.QuickInst)
            ObjectPool<MiniMapIcon>.Delete(icon);
    }

    /// <summary>The icon has moved or changed. Its id identifies it, not its old position.</summary>
    public virtual void UpdateItemFromList(int oldX, int oldZ, IconInfo info)
    {
        if (movingIcons.TryGetValue(info.Id, out var icon))
            icon.SetData(
                new GridPoint(info.X, info.Z), info.Iconname, (MiniMapIcon.IconType)info.Icontype, info.Priority, info.Id, info.Npcid);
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

    /// <summary>Adds the icon of an entity, if the config tables contain one.</summary>
    /// <param name="x">In hundredths of a world unit.</param>
    public void AddIconWithPrefab(string prefab, int x, int z, uint objId)
    {
        if (configs.GetConfigByPrefab(prefab) is { } look)
            AddItemToList(Describe(look, x, z, objId));
    }

    public void DeleteIcon(string prefab, uint objId)
    {
        if (configs.GetConfigByPrefab(prefab) is { } look)
            DeleteItemFromList(Describe(look, x: 0, z: 0, objId));
    }

    /// <summary>Adds the entities from the server's list of the whole world. Those in view already have icons.</summary>
    public void AddStaticIcons()
    {
        foreach (var node in MiniMapManager.Data)
        {
            var position = PositionOf(node);
            if (configs.GetConfigByPrefab(node.Prefab) is { IconType: (int)MiniMapIcon.IconType.Normal } look
                && !iconImages.ContainsKey(position))
                AddItemToList(Describe(look, position.x, position.y, objId: 0));
        }
    }

    /// <summary>
    /// Removes the icon of an entity that no longer exists. The player may have seen it long ago, or only know it from the server's list.
    /// </summary>
    internal void Forget(uint objId)
    {
        int id = (int)objId;
        if (movingIcons.GetValueOrDefault(id) is { type: not MiniMapIcon.IconType.Player and var type })
        {
            DeleteIcon(type, id);
            return;
        }
        if (RemoveNormalIconById(id))
            return;
        foreach (var node in MiniMapManager.Data)
        {
            if (node.ID == objId)
                RemoveNormalIcon(PositionOf(node));
        }
    }

    /// <summary>The last known position of a moving unit, even if it is out of view. Zero if it has no icon.</summary>
    public Vector3 GetUnitWorldPosByMinimap(uint objId) =>
        GetMapIconById((int)objId) is { pos: var position } ? new Vector3(position.x, 0, position.y) / 100 : Vector3.Zero;

    /// <summary>Updates the position of a team member.</summary>
    public void MovePlayerIcon(Server_Instance_Team_Member_Position_Ntf member) => AddItemToList(new IconInfo
    {
        Id = member.Roleid,
        X = member.Position.X,
        Z = member.Position.Z,
        Icontype = (int)MiniMapIcon.IconType.Player,
        Priority = PlayerPriority,
    });

    /// <summary>A team member has joined or left. The position isn't known yet.</summary>
    public void OnPlayerStateChange(int roleId, bool onLine)
    {
        DeleteIcon(MiniMapIcon.IconType.Player, roleId);
        if (!onLine)
            return;
        var icon = movingIcons[roleId] = ObjectPool<MiniMapIcon>.New();
        icon.SetData(default, "", MiniMapIcon.IconType.Player, PlayerPriority, roleId, npcId: 0);
        GameEvents.LevelMsg_OnAddIcon.Raise(icon);
    }

    /// <summary>Moves the icons of moving units to their current positions.</summary>
    public void RefreshAllMovableIcons()
    {
        foreach (var (id, icon) in movingIcons)
        {
            if (GameApp.Instance.UnitManager.GetUnitByObjId((uint)id) is { Alive: true } unit)
                icon.pos = Hundredths(unit.Skin.Position);
        }
        foreach (var (id, icon) in npcIcons)
        {
            icon.pos = TaskPosition(id) ?? icon.pos;
        }
    }

    /// <summary>Removes icons that can be outdated: those from the server's list near the player, and those of missing NPCs.</summary>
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

    /// <summary>The dictionary that stores icons of a type. Null for types that aren't stored.</summary>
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

    /// <summary>The position for the icon of an NPC's task: beside the NPC's icon, or at the NPC. Null if the NPC is unknown.</summary>
    GridPoint? TaskPosition(int npc)
    {
        if (movingIcons.TryGetValue(npc, out var npcIcon))
            return new GridPoint(npcIcon.pos.x + taskOffset.x, npcIcon.pos.y + taskOffset.y);
        return GameApp.Instance.UnitManager.GetUnitByObjId((uint)npc) is { Alive: true } unit ? Hundredths(unit.Skin.Position) : null;
    }

    static GridPoint PositionOf(MinimapNode node) => new((int)(node.X * 100), (int)(node.Z * 100));

    static GridPoint Hundredths(Vector3 position) => new((int)(position.X * 100), (int)(position.Z * 100));

    void UncoverAround(GridPoint position)
    {
        var cell = map.ConvertWorldToCell(new Vector3(position.x, 0, position.y) / 100);
        UnCoverFog(cell.x, cell.y);
    }
}
