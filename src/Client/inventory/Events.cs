/*
 * Ties an event without arguments to the message bagwnd_OnBagWndClose.
 */
namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent bagwnd_OnBagWndClose = new(GameMessage.bagwnd_OnBagWndClose);
}
