using Engine.Display;

namespace Game;

/// <summary>Does nothing unless scripts replace its methods. The game's own windows use <c>Window:OnKey</c> instead.</summary>
[ForScripts]
public static class XUIKeyboardHelper
{
    public static void AddEvent(Key key, Action action) { }

    public static void RemoveEvent(Key key, Action action) { }

    public static void Update() { }
}
