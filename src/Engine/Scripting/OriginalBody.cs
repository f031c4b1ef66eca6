/*
 * Builds callbacks that run a method's own code. A method with known types gets its delegate from
 * Exact at once, while an instance method of a generic class waits for a call, which shows the
 * closed type through the object at argument 1. Either way, MemberCompiler.Method turns the
 * delegate into something Lua can call.
 */
using System.Linq.Expressions;
using System.Reflection;
using System.Reflection.Emit;

namespace Engine.Scripting;

/// <summary>Calls the original body of a method, bypassing replacements and overrides.</summary>
static class OriginalBody
{
    public static LuaCallback Of(MethodInfo method)
    {
        // A static method of an open generic class has no object that could supply the type
        // arguments.
        if (method.IsGenericMethodDefinition || method.IsStatic && method.ContainsGenericParameters)
            throw new InvalidOperationException($"the body of '{method.Name}' can't be called, because its generic types are unknown");
        return method.ContainsGenericParameters ? OfGenericClass(method) : MemberCompiler.Method(method, Exact(method));
    }

    /// <summary>For methods of generic classes. The type arguments depend on the object.</summary>
    static LuaCallback OfGenericClass(MethodInfo method)
    {
        // Lives as long as the returned callback, so each closed type is compiled once.
        Dictionary<Type, LuaCallback> callbacks = [];
        return (env, lua) =>
        {
            var type = env.ReadObject(lua, 1)?.GetType();
            // The method may be inherited: for an object of class B : A<int> and a method of A<T>,
            // this stops at A<int>. A null object skips the loop and ends in the exception below.
            while (type != null && !(type.IsGenericType && type.GetGenericTypeDefinition() == method.DeclaringType))
                type = type.BaseType;
            if (type == null)
                throw new ArgumentException($"argument 1: {method.DeclaringType!.Name} expected");
            if (!callbacks.TryGetValue(type, out var call))
            {
                var closed = (MethodInfo)MethodBase.GetMethodFromHandle(method.MethodHandle, type.TypeHandle)!;
                call = MemberCompiler.Method(closed, Exact(closed));
                callbacks.Add(type, call);
            }
            return call(env, lua);
        };
    }

    /// <summary>Creates a delegate that runs exactly this method, even if it is overridden or replaced.</summary>
    static Delegate Exact(MethodInfo method)
    {
        // Instance methods of structs take "this" by reference.
        Type[] self = method.IsStatic ? []
            : method.DeclaringType!.IsValueType ? [method.DeclaringType.MakeByRefType()]
            : [method.DeclaringType];
        Type[] types = [.. self, .. method.GetParameters().Select(p => p.ParameterType)];
        var call = new DynamicMethod(method.Name, method.ReturnType, types, method.Module, skipVisibility: true);
        var code = call.GetILGenerator();
        if (HookField.Of(method) is { } field)
        {
            // Must run right before the call, because the hook lets just one call through.
            // LetThrough ignores a null hook.
            code.Emit(OpCodes.Ldsfld, field);
            code.Emit(OpCodes.Call, typeof(ScriptHook).GetMethod(nameof(ScriptHook.LetThrough))!);
        }
        for (int i = 0; i < types.Length; i++)
            code.Emit(OpCodes.Ldarg, i);
        // Call instead of Callvirt skips the virtual lookup, so overrides don't run.
        code.Emit(OpCodes.Call, method);
        code.Emit(OpCodes.Ret);
        return call.CreateDelegate(Expression.GetDelegateType([.. types, method.ReturnType]));
    }
}
