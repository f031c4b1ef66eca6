using System.Globalization;
using Engine.Ui;

namespace Game;

/// <summary>
/// Identifies an object in the UI by a path that is the same in each run. It contains the names of windows, because their order
/// changes, and the indices of everything else.
/// </summary>
static class UIPath
{
    // Values of UIMsgData.objType.
    public const int StageTarget = 2;
    const int DisplayObjectTarget = 0;
    const int WidgetTarget = 1;

    /// <returns>False if the target isn't in the UI's tree.</returns>
    public static bool Write(EventDispatcher target, UIMsgData into)
    {
        into.objType = target is Stage ? StageTarget : target is GObject ? WidgetTarget : DisplayObjectTarget;
        if (target is Stage)
            return true;
        for (var level = Owner(target); level is not GRoot; level = level.Parent)
        {
            if (level == null)
                return false;
            bool named = level is Window && level.Name.Length > 0;
            if (!named && level.Parent == null)
                return false;
            into.children.Insert(0, named
                ? level.Name
                : level.Parent!.GetChildIndex(level).ToString(CultureInfo.InvariantCulture));
            if (named)
                into.childCode |= 1 << (into.children.Count - 1);
        }
        return true;
    }

    /// <returns>Null for the stage, and if there is no such object.</returns>
    public static GObject? Find(UIMsgData entry)
    {
        if (entry.objType == StageTarget)
            return null;
        GObject found = GRoot.Instance;
        for (int i = 0; i < entry.children.Count; i++)
        {
            string step = entry.children[i];
            bool named = (entry.childCode >> (entry.children.Count - 1 - i) & 1) != 0;
            if (found is not GComponent component)
                return null;
            if (named && component.GetChild(step) is { } child)
                found = child;
            else if (!named && int.TryParse(step, out int index) && index >= 0 && index < component.ChildCount)
                found = component.GetChildAt(index);
            else
                return null;
        }
        return found;
    }

    /// <summary>Returns the widget to which a display object belongs.</summary>
    public static GObject? Owner(EventDispatcher? part)
    {
        while (part is not (null or GObject))
            part = part.BubblesTo;
        return (GObject?)part;
    }
}
