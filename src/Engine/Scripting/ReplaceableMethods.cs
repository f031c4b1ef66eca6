using System.Reflection;
using System.Runtime.CompilerServices;

namespace Engine.Scripting;

/// <summary>Lets scripts replace C# methods and call the original ones.</summary>
/// <remarks>
/// <c>replace(class, method, function)</c> replaces a method. Without a function, it restores the original.
/// <c>original(class, method)</c> returns the original method as a function, which bypasses replacements and overrides. The class must
/// be exported and the method replaceable.
/// Classes are given by name or as a type, and overloads with their parameters: <c>"Hit(int, string)"</c>.
/// Constructors are called <c>".ctor"</c>. They still run; the script's function is called afterwards.
/// </remarks>
public static class ReplaceableMethods
{
    const BindingFlags Declared =
        BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Instance | BindingFlags.Static | BindingFlags.DeclaredOnly;

    /// <param name="classes">The classes that scripts can name. They don't have to be exported.</param>
    public static void AddTo(LuaEnv env, ExportedTypes classes)
    {
        env.Globals["replace"] = env.Function((env, lua) =>
        {
            var method = Find(classes, env, lua);
            string name = $"{method.DeclaringType!.Name}.{MethodSignature.Of(method)}";
            var field = HookField.Of(method) ?? throw new InvalidOperationException(name + " can't be replaced");
            field.SetValue(null, env.Read<LuaFunction>(lua, 3) is { } function ? new ScriptHook(function) : null);
            return 0;
        });
        env.Globals["original"] = env.Function((env, lua) =>
        {
            var method = Find(classes, env, lua);
            if (!env.Types.Contains(method.DeclaringType!) || HookField.Of(method) == null)
                throw new InvalidOperationException($"'{method.Name}' of {method.DeclaringType!.Name} is not for scripts");
            env.PushFunction(lua, OriginalBody.Of(method as MethodInfo
                ?? throw new InvalidOperationException("the body of a constructor always runs, so scripts can't call it")));
            return 1;
        });
    }

    /// <summary>The replaceable methods of a class, without those that the compiler adds to records.</summary>
    public static IEnumerable<string> Of(Type type) =>
        from method in type.GetMembers(Declared).OfType<MethodBase>()
        where HookField.Of(method) != null && (IsAccessor(method) || !method.IsDefined(typeof(CompilerGeneratedAttribute)))
        select MethodSignature.Of(method);

    static bool IsAccessor(MethodBase method) =>
        method.Name != "get_EqualityContract" && (method.Name.StartsWith("get_") || method.Name.StartsWith("set_"));

    static MethodBase Find(ExportedTypes classes, LuaEnv env, nint lua)
    {
        var type = FindClass(classes, env, lua);
        string name = env.Read<string>(lua, 2) ?? throw new ArgumentException("argument 2: the name of a method expected");
        var overloads = type.GetMember(name.Split('(')[0].Trim(), Declared).OfType<MethodBase>().ToArray();
        if (overloads.Length == 0)
            throw new MissingMethodException($"{type.Name} declares no method '{name}'");

        var found = name.Contains('(') ? Array.FindAll(overloads, m => MethodSignature.Matches(m, name)) : overloads;
        if (found is [var method])
            return method;
        string choice = string.Join("; ", overloads.Select(MethodSignature.Of));
        throw new AmbiguousMatchException($"'{name}' doesn't identify a single method of {type.Name}. Use one of these: {choice}");
    }

    static Type FindClass(ExportedTypes classes, LuaEnv env, nint lua)
    {
        if (Native.lua_type(lua, 1) != LuaType.String)
            return env.Read<Type>(lua, 1) ?? throw new ArgumentException("argument 1: a class expected");
        string name = env.Read<string>(lua, 1)!;
        return classes.Find(name) ?? throw new TypeLoadException($"there is no class '{name}'");
    }
}
