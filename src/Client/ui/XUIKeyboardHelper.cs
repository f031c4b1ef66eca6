using Engine.Display;

namespace Game;

/// <summary>Keyboard shortcuts for scripts: they replace these methods, which do nothing by themselves.</summary>
public static class XUIKeyboardHelper
{
    public static void AddEvent(Key key, Action action) { }

    public static void RemoveEvent(Key key, Action action) { }

    public static void Update() { }
}
