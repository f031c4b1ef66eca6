namespace Game;

/// <summary>A sign on the map.</summary>
[ForScripts]
public class MiniMapIcon : ObjectPoolItem<MiniMapIcon>
{
    [ForScripts]
    public enum IconType
    {
        Normal = 1,
        Flag,
        TaskofNPC,
        Player,
        NPC,
        HighLight,

        /// <summary>Only announced, and kept by nobody.</summary>
        QuickInst,
        Movable,
    }

    /// <summary>In hundredths of the world's units.</summary>
    public GridPoint pos { get; set; }

    /// <summary>Of a picture in the package "MiniMap".</summary>
    public string iconName { get; private set; } = "";

    public IconType type { get; private set; } = IconType.Normal;

    /// <summary>Of the object or role that it stands for; 0: none.</summary>
    public int id { get; private set; }

    /// <summary>Of whom it hangs on.</summary>
    public int npcId { get; private set; }

    public int priority { get; private set; }

    /// <summary>For windows: it grows with the map.</summary>
    public bool autoSize { get; set; } = true;

    public void SetData(GridPoint position, string name, IconType kind, int layer, int number, int npc) =>
        (pos, iconName, type, priority, id, npcId) = (position, name, kind, layer, number, npc);

    public override void poolRecycle()
    {
        SetData(default, "", IconType.Normal, 0, 0, 0);
        autoSize = true;
        base.poolRecycle();
    }
}
