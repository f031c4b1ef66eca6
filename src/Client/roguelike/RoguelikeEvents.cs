namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent<IRogueLikeDoor> Roguelike_On_Door_Open = new(GameMessage.Roguelike_On_Door_Open);
    public static readonly GameEvent<IRogueLikeDoor> Roguelike_On_Door_Close = new(GameMessage.Roguelike_On_Door_Close);
    /// <summary>The player walks into an open door.</summary>
    public static readonly GameEvent<IRogueLikeDoor> Roguelike_On_Door_Enter = new(GameMessage.Roguelike_On_Door_Enter);
    /// <summary>The room's task, or the progress with it, has changed.</summary>
    public static readonly GameEvent Roguelike_Aim_Changed = new(GameMessage.Roguelike_Aim_Changed);
    public static readonly GameEvent Roguelike_On_Room_Enter = new(GameMessage.Roguelike_On_Room_Enter);

    /// <summary>The player enters a new room with a task. The data contains the effects of the room's environment.</summary>
    public static readonly GameEvent<IList<uint>> Roguelike_Full_Tips = new(GameMessage.Roguelike_Full_Tips);

    /// <summary>The boss of the floor is defeated.</summary>
    public static readonly GameEvent Roguelike_OnLevelClear = new(GameMessage.Roguelike_OnLevelClear);
    /// <summary>The player stands at the door of the camp, and chooses where to go next.</summary>
    public static readonly GameEvent Roguelike_GoNextLevel = new(GameMessage.Roguelike_GoNextLevel);
    /// <summary>A merchant's offer has changed.</summary>
    public static readonly GameEvent<RoguelikePopData> Roguelike_Shop_Changed = new(GameMessage.Roguelike_Shop_Changed);

    /// <summary>Scripts raise this to request all prices again.</summary>
    public static readonly GameEvent Roguelike_Shop_Checkd = new(GameMessage.Roguelike_Shop_Checkd);
}
