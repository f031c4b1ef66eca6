namespace Game;

/// <summary>The base of attributes for config editors.</summary>
public abstract class BaseAttribute : Attribute
{
    public static T? GetCurrentAttribute<T>(object target, bool inherit) where T : Attribute =>
        target.GetType().GetCustomAttributes(typeof(T), inherit).FirstOrDefault() as T;
}

/// <summary>Identifies a config class in the editor.</summary>
public sealed class ConfigEditorAttribute(int editorConfigID) : BaseAttribute
{
    public int EditorConfigID { get; } = editorConfigID;
}

/// <summary>The id of the editor's control for a field, or -1 for none.</summary>
public sealed class ConfigEditorFieldAttribute(int controlPropertyID) : BaseAttribute
{
    public int ControlPropertyID { get; } = controlPropertyID;
}
