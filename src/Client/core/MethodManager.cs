/*
 * Finds a method of the parent object by name and arguments, and keeps the match so that the next
 * fitting call needs no reflection lookup. CallFunc gets the item from GetMethodItem and invokes
 * it; its result tells only that a method was found, as the method's own return value is dropped.
 */
using System.Reflection;
using Engine;

namespace Game;

/// <summary>Calls methods of an object by name, and caches them.</summary>
[NotReplaceable]
public sealed class MethodManager(object parent)
{
    readonly List<MethodItem> methods = [];

    /// <summary>Returns false if no method with that name accepts the arguments.</summary>
    public bool CallFunc(string funcName, params object?[] args)
    {
        var item = GetMethodItem(funcName, args);
        item?.CallFunc(parent, args);
        return item != null;
    }

    public MethodItem? GetMethodItem(string funcName, params object?[] args)
    {
        foreach (var candidate in methods)
        {
            if (candidate.BSame(funcName, args))
                return candidate;
        }
        var method = GUtility.GetMethod(parent.GetType(), funcName, args);
        if (method == null)
        {
            // A miss isn't kept, so each further call with this name searches and logs again.
            Log.Info($"没有{funcName}函数:{parent.GetType().Name}"); // "There is no such method"
            return null;
        }
        var item = new MethodItem(method);
        methods.Add(item);
        return item;
    }

    public sealed class MethodItem(MethodInfo method)
    {
        readonly ParameterInfo[] parameterInfos = method.GetParameters();

        public bool BSame(string funcName, object?[] args) => method.Name == funcName && GUtility.Accepts(parameterInfos, args);

        /// <summary>
        /// DoNotWrapExceptions lets an exception of the method reach the caller as it is, not
        /// inside a TargetInvocationException.
        /// </summary>
        public void CallFunc(object target, object?[] args) =>
            method.Invoke(target, BindingFlags.DoNotWrapExceptions, null, args, null);
    }
}
