/*
 * Adds two events to GameEvents, each built from the GameMessage of the same name.
 */
namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent GameNetDisconnect = new(GameMessage.GameNetDisconnect);
    public static readonly GameEvent Close_QuestionNaire = new(GameMessage.Close_QuestionNaire);
}
