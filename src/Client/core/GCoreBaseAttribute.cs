using System.Reflection;

namespace Game;

/// <summary>The base of attributes that register methods, for example as listeners, while their object is in use.</summary>
[AttributeUsage(AttributeTargets.Method)]
[NotReplaceable]
public abstract class GCoreBaseAttribute : Attribute
{
    public abstract void InjectMethod(object target, MethodInfo method);

    public abstract void UnInjectMethod(object target, MethodInfo method);
}
