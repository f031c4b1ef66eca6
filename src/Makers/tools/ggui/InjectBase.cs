using System.Reflection;
using Game;

namespace GGUI;

/// <summary>Base of what others can listen to, and whose marked fields are filled for it.</summary>
public abstract class InjectBase : Dispatcher
{
    /// <param name="find">Gets the mark of a field and its type.</param>
    protected void Inject<TMark>(Func<TMark, Type, object> find) where TMark : Attribute
    {
        foreach (var field in GetType().GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic))
        {
            if (field.GetCustomAttribute<TMark>() is { } mark)
                field.SetValue(this, find(mark, field.FieldType));
        }
    }
}

/// <summary>On a field of a <see cref="UISkin"/>: it holds what stands at this path below the skin's object.</summary>
/// <param name="pathName">Names with slashes between them; empty is the object itself.</param>
[AttributeUsage(AttributeTargets.Field)]
public sealed class UIComponentAttribute(string pathName) : Attribute
{
    public string PathName => pathName;
}

/// <summary>On a field of a <see cref="UIMediator"/>: it holds the mediator's view.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class ViewAttribute : Attribute;
