namespace Game;

/// <summary>An icon on the minimap.</summary>
[ForScripts]
public class MiniMapIcon : ObjectPoolItem<MiniMapIcon>
{
    [ForScripts]
    public enum IconType
    {
        /// <summary>An icon that never moves.</summary>
        Normal = 1,

        /// <summary>A mark that the player has placed.</summary>
        Flag,
        TaskofNPC,
        Player,
        NPC,
        HighLight,

        /// <summary>Only announced by <see cref="GameEvents.LevelMsg_OnAddIcon"/>. The map doesn't keep such icons.</summary>
        QuickInst,

        /// <summary>A unit that moves, or the last known position of an NPC who is out of sight.</summary>
        Movable,
    }

    /// <summary>The position in the world, in hundredths of a world unit.</summary>
    public GridPoint pos { get; set; }

    /// <summary>The name of an image in the package "MiniMap".</summary>
    public string iconName { get; private set; } = "";

    public IconType type { get; private set; } = IconType.Normal;

    /// <summary>The id of its object or role. 0 for none.</summary>
    public int id { get; private set; }

    /// <summary>The id of the NPC with the task.</summary>
    public int npcId { get; private set; }

    public int priority { get; private set; }

    /// <summary>For windows: whether the icon grows with the map.</summary>
    public bool autoSize { get; set; } = true;

    public void SetData(GridPoint pos, string iconName, IconType type, int priority, int id, int npcId)
    {
        (this.pos, this.iconName, this.type) = (pos, iconName, type);
        (this.priority, this.id, this.npcId) = (priority, id, npcId);
    }

    public override void poolRecycle()
    {
        SetData(default, "", IconType.Normal, priority: 0, id: 0, npcId: 0);
        autoSize = true;
        base.poolRecycle();
    }
}
