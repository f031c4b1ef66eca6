using System.Reflection;
using Game;

namespace GGUI;

/// <summary>The base of event dispatchers whose marked fields are set automatically.</summary>
public abstract class InjectBase : Dispatcher
{
    /// <param name="find">Returns the value of a field from its attribute and type.</param>
    protected void Inject<TMark>(Func<TMark, Type, object> find) where TMark : Attribute
    {
        foreach (var field in GetType().GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic))
        {
            if (field.GetCustomAttribute<TMark>() is { } mark)
                field.SetValue(this, find(mark, field.FieldType));
        }
    }
}

/// <summary>Sets a field of a <see cref="UISkin"/> to the part with this path.</summary>
/// <param name="pathName">Names separated by slashes. Empty for the skin's own object.</param>
[AttributeUsage(AttributeTargets.Field)]
public sealed class UIComponentAttribute(string pathName) : Attribute
{
    public string PathName => pathName;
}

/// <summary>Sets a field of a <see cref="UIMediator"/> to its view.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class ViewAttribute : Attribute;
