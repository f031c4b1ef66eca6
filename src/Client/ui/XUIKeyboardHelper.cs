using Engine.Display;

namespace Game;

/// <summary>
/// Does nothing unless scripts replace its methods. The keys of the game's own windows are heard by the scripts themselves,
/// through <c>Window:OnKey</c>.
/// </summary>
[ForScripts]
public static class XUIKeyboardHelper
{
    public static void AddEvent(Key key, Action action) { }

    public static void RemoveEvent(Key key, Action action) { }

    public static void Update() { }
}
