using System.Reflection;

namespace Game;

/// <summary>Marks methods that are connected to something while their object is in use, see <see cref="GUtility.Inject"/>.</summary>
[AttributeUsage(AttributeTargets.Method)]
public abstract class GCoreBaseAttribute : Attribute
{
    public abstract void InjectMethod(object target, MethodInfo method);

    public abstract void UnInjectMethod(object target, MethodInfo method);
}
