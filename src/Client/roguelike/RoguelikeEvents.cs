namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent<IRogueLikeDoor> Roguelike_On_Door_Open = new(GameMessage.Roguelike_On_Door_Open);
    public static readonly GameEvent<IRogueLikeDoor> Roguelike_On_Door_Close = new(GameMessage.Roguelike_On_Door_Close);
    public static readonly GameEvent<IRogueLikeDoor> Roguelike_On_Door_Enter = new(GameMessage.Roguelike_On_Door_Enter);
    public static readonly GameEvent Roguelike_Aim_Changed = new(GameMessage.Roguelike_Aim_Changed);
    public static readonly GameEvent Roguelike_On_Room_Enter = new(GameMessage.Roguelike_On_Room_Enter);

    /// <summary>The data contains the effects of the room's environment.</summary>
    public static readonly GameEvent<IList<uint>> Roguelike_Full_Tips = new(GameMessage.Roguelike_Full_Tips);

    public static readonly GameEvent Roguelike_OnLevelClear = new(GameMessage.Roguelike_OnLevelClear);
    public static readonly GameEvent Roguelike_GoNextLevel = new(GameMessage.Roguelike_GoNextLevel);
    public static readonly GameEvent<RoguelikePopData> Roguelike_Shop_Changed = new(GameMessage.Roguelike_Shop_Changed);

    /// <summary>Scripts raise this to request all prices again.</summary>
    public static readonly GameEvent Roguelike_Shop_Checkd = new(GameMessage.Roguelike_Shop_Checkd);
}
