using Engine.Ui;

namespace Game;

/// <summary>Type checks and pool settings for scripts.</summary>
[ForScripts]
public static class ObjectExtension
{
    public static bool IsOrExtends(this object obj, Type type) => type.IsInstanceOfType(obj);

    /// <summary>Keeps the object in the pool of UI objects when the pool is cleared.</summary>
    public static void SetPoolBlack(this GObject obj) => obj.KeptByPool = true;

    public static bool IsPoolBlack(this GObject obj) => obj.KeptByPool;
}
