using Engine.Ui;

namespace Game;

/// <summary>Questions that scripts can't ask in their own words.</summary>
[ForScripts]
public static class ObjectExtension
{
    public static bool IsOrExtends(this object obj, Type type) => type.IsInstanceOfType(obj);

    /// <summary>It stays in the pool of UI objects when that is cleared.</summary>
    public static void SetPoolBlack(this GObject obj) => obj.KeptByPool = true;

    public static bool IsPoolBlack(this GObject obj) => obj.KeptByPool;
}
