/*
 * Looks up a C# member by name through reflection and leaves on Lua's stack what a script needs to
 * use it. Each int result is the number of values pushed: 0 for no usable member, 1 for a fixed
 * value, 3 for a nil, a getter and a setter. BindInstance searches the visible types of an object,
 * then extension methods, then static members, while BindStatic searches one type. Both end in
 * PushAccessors or the method helpers, which leave the calling code to MemberCompiler, Overloads
 * and GenericMethods. Constructor, Invoke and Operators return callbacks instead of pushing them.
 */
using System.Reflection;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>Finds the C# member that a script uses for the first time.</summary>
/// <remarks>
/// The Bind methods take a name. They push a fixed value (a method, constant or nested type), or nil with a getter and a setter,
/// or nothing if there is no such member.
/// </remarks>
static class MemberBinder
{
    const BindingFlags Instance = BindingFlags.Public | BindingFlags.Instance;
    const BindingFlags Static = BindingFlags.Public | BindingFlags.Static | BindingFlags.FlattenHierarchy;

    /// <summary>
    /// Lua evaluates a &gt; b as b &lt; a, and a &gt;= b as b &lt;= a, so the greater-than
    /// operators need no entry. Operators adds equality separately.
    /// </summary>
    static readonly (string Lua, string Method)[] operatorNames =
    [
        ("__add", "op_Addition"), ("__sub", "op_Subtraction"), ("__mul", "op_Multiply"), ("__div", "op_Division"),
        ("__mod", "op_Modulus"), ("__unm", "op_UnaryNegation"), ("__lt", "op_LessThan"), ("__le", "op_LessThanOrEqual"),
    ];

    public static int BindInstance(LuaEnv env, nint lua, Type type)
    {
        string name = env.Read<string>(lua, 1) ?? "";
        if (typeof(Delegate).IsAssignableFrom(type) && name != nameof(Action.Invoke))
            return 0; // Other members, such as Target, could expose objects that aren't for scripts.
        // The runtime gives array types public methods named Get and Set, not get_Item and
        // set_Item.
        if (type.IsArray)
            name = name switch { "get_Item" => "Get", "set_Item" => "Set", _ => name };
        // The first visible type that has the name supplies all the members; matches from later
        // types are not merged in.
        var found = env.Types.VisibleTypesOf(type)
            .Select(visible => visible.GetMember(name, Instance))
            .FirstOrDefault(members => members.Length > 0, []);
        if (found is [FieldInfo or PropertyInfo, ..])
            return PushAccessors(env, lua, found[0]);
        // Extension methods join the type's own methods as overloads, so finding either kind keeps
        // static members from being considered.
        MethodInfo[] methods = [.. found.OfType<MethodInfo>(), .. env.Types.ExtensionsOf(type, name)];
        return methods.Length > 0 ? PushMethods(env, lua, methods) : BindStaticOfObject(env, lua, type, name);
    }

    /// <summary>Scripts may call static methods on an object too, such as those of a manager on its instance.</summary>
    static int BindStaticOfObject(LuaEnv env, nint lua, Type type, string name)
    {
        var found = env.Types.VisibleTypesOf(type).First().GetMember(name, Static);
        // Static accessors work unchanged on an object: the compiled getter ignores the stack, and
        // the setter takes its value from index 2 for static and instance members alike.
        if (found is [FieldInfo or PropertyInfo, ..])
            return PushAccessors(env, lua, found[0]);
        if (MethodsOf([.. found.OfType<MethodInfo>()]) is not { } call)
            return 0;
        // A compiled static method reads its first argument from index 1, where the object is.
        // Rotating turns (object, a, b) into (a, b, object), and the pop then leaves (a, b).
        PushFunction(env, lua, (env, lua) =>
        {
            // Remove the object from the arguments.
            lua_rotate(lua, 1, -1);
            Pop(lua, 1);
            return call(env, lua);
        });
        return 1;
    }

    public static int BindStatic(LuaEnv env, nint lua, Type type)
    {
        // Static members of an open generic type can't be used until its type arguments are known.
        if (type.ContainsGenericParameters)
            return 0;
        var found = type.GetMember(env.Read<string>(lua, 1) ?? "", Static);
        switch (found)
        {
            case [Type nested]:
                // A nested type that isn't exported gives a null value, so scripts get no table
                // for it.
                env.PushObject(lua, env.Types.Contains(nested) ? env.TableOf(nested) : null);
                return 1;
            // This case must come before the general field case, which would push accessors
            // instead of the value itself.
            case [FieldInfo { IsLiteral: true } constant]:
                env.PushObject(lua, constant.GetValue(null));
                return 1;
            case [FieldInfo or PropertyInfo, ..]:
                return PushAccessors(env, lua, found[0]);
            default:
                return PushMethods(env, lua, [.. found.OfType<MethodInfo>()]);
        }
    }

    /// <summary>Constructs an object. For a generic type, takes its type arguments and returns the constructed type.</summary>
    public static LuaCallback Constructor(Type type)
    {
        // Kept by the returned callback, so the overloads are built on the first call that needs
        // them and then reused.
        LuaCallback? construct = null;
        return (env, lua) =>
        {
            if (type.ContainsGenericParameters)
            {
                // Every stack slot is taken as a type argument, so a type with two parameters must
                // be called with exactly two types, or MakeGenericType throws.
                var arguments = Enumerable.Range(1, lua_gettop(lua)).Select(i => env.Read<Type>(lua, i)!);
                env.PushObject(lua, env.TableOf(type.MakeGenericType([.. arguments])));
                return 1;
            }
            // GetConstructors doesn't list a struct's implicit parameterless constructor, so
            // Overloads would have nothing to call here.
            if (type.IsValueType && lua_gettop(lua) == 0)
            {
                env.PushObject(lua, Activator.CreateInstance(type));
                return 1;
            }
            construct ??= Overloads.Of(Constructors(type), type.Name);
            return construct(env, lua);
        };
    }

    /// <summary>
    /// Abstract types, which include static classes, get no constructors, because they can't be
    /// instantiated.
    /// </summary>
    static ConstructorInfo[] Constructors(Type type) =>
        type.IsAbstract ? [] : Array.FindAll(type.GetConstructors(), MemberCompiler.IsSupported);

    /// <summary>
    /// Invoke is an instance method, so the callback expects the delegate at index 1 and its
    /// arguments from index 2.
    /// </summary>
    public static LuaCallback Invoke(Type type) => MemberCompiler.Method(type.GetMethod("Invoke")!);

    public static IEnumerable<(string Name, LuaCallback Callback)> Operators(Type type)
    {
        // Groups overloads by name, so that several op_Multiply methods become a single __mul
        // callback.
        var operators = type.GetMember("op_*", MemberTypes.Method, Static).Cast<MethodInfo>().ToLookup(static method => method.Name);
        foreach (var (name, method) in operatorNames)
        {
            if (operators.Contains(method))
                yield return (name, Overloads.Of([.. operators[method]], method));
        }

        // Scripts may compare objects of different types, which the type's own operator can't do.
        if (type.IsValueType || operators.Contains("op_Equality"))
            yield return ("__eq", AreEqual);
    }

    static int AreEqual(LuaEnv env, nint lua)
    {
        // Uses the virtual Equals method, not op_Equality, and accepts null on either side.
        lua_pushboolean(lua, Equals(env.ReadObject(lua, 1), env.ReadObject(lua, 2)) ? 1 : 0);
        return 1;
    }

    static int PushAccessors(LuaEnv env, nint lua, MemberInfo member)
    {
        var property = member as PropertyInfo;
        var field = member as FieldInfo;
        // Indexers are refused because the accessors have no place for an index. Scripts can reach
        // them as the methods get_Item and set_Item.
        if (!MemberCompiler.IsSupported(property?.PropertyType ?? field!.FieldType) || property?.GetIndexParameters().Length > 0)
            return 0;
        // Only public accessors count: a property with a private setter gives nil, a getter and
        // nil.
        bool canRead = field != null || property?.GetMethod is { IsPublic: true };
        bool canWrite = field is { IsInitOnly: false, IsLiteral: false } || property?.SetMethod is { IsPublic: true };
        lua_pushnil(lua);
        PushFunction(env, lua, canRead ? MemberCompiler.Getter(member) : null);
        PushFunction(env, lua, canWrite ? MemberCompiler.Setter(member) : null);
        return 3;
    }

    static int PushMethods(LuaEnv env, nint lua, MethodInfo[] methods)
    {
        PushFunction(env, lua, MethodsOf(methods));
        return 1;
    }

    /// <summary>
    /// Returns null if no method is supported. When both kinds exist, the generic callback receives
    /// the plain one as its second argument.
    /// </summary>
    static LuaCallback? MethodsOf(MethodInfo[] methods)
    {
        var plain = methods.Where(MemberCompiler.IsSupported).ToArray();
        var generic = methods.Where(GenericMethods.IsSupported).ToArray();
        var call = plain.Length > 0 ? Overloads.Of(plain, plain[0].Name) : null;
        return generic.Length > 0 ? GenericMethods.Of(generic, call) : call;
    }

    /// <summary>
    /// Pushes nil for a missing callback, so that the number of pushed values stays fixed and a
    /// setter keeps its third place.
    /// </summary>
    static void PushFunction(LuaEnv env, nint lua, LuaCallback? callback)
    {
        if (callback == null)
            lua_pushnil(lua);
        else
            env.PushFunction(lua, callback);
    }
}
