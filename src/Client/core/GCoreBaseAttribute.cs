using System.Reflection;

namespace Game;

/// <summary>Marks methods that are connected to something for as long as their object is in use.</summary>
[AttributeUsage(AttributeTargets.Method)]
[NotReplaceable]
public abstract class GCoreBaseAttribute : Attribute
{
    public abstract void InjectMethod(object target, MethodInfo method);

    public abstract void UnInjectMethod(object target, MethodInfo method);
}
