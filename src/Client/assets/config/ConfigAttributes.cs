namespace Game;

/// <summary>What an editor of config files reads from their classes.</summary>
public abstract class BaseAttribute : Attribute
{
    /// <summary>The first of that kind on the object's class.</summary>
    public static T? GetCurrentAttribute<T>(object target, bool inherit) where T : Attribute =>
        target.GetType().GetCustomAttributes(typeof(T), inherit).FirstOrDefault() as T;
}

/// <summary>The editor's number of a config class.</summary>
public sealed class ConfigEditorAttribute(int editorConfigID) : BaseAttribute
{
    public int EditorConfigID { get; } = editorConfigID;
}

/// <summary>Which of the editor's controls changes a field; -1 for none.</summary>
public sealed class ConfigEditorFieldAttribute(int controlPropertyID) : BaseAttribute
{
    public int ControlPropertyID { get; } = controlPropertyID;
}
