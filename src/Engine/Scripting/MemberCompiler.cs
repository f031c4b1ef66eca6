using System.Linq.Expressions;
using System.Reflection;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>Turns members into functions that take their arguments from Lua's stack, without reflection at run time.</summary>
static class MemberCompiler
{
    /// <summary>
    /// Compiling takes five times as long as preparing an interpreter, so only frequently used members are compiled. This happens on
    /// the thread pool, because a window with a long list can reach this number for many members in the same frame.
    /// </summary>
    const int CallsBeforeCompiling = 30;

    static readonly ParameterExpression envParameter = Expression.Parameter(typeof(LuaEnv), "env");
    static readonly ParameterExpression luaParameter = Expression.Parameter(typeof(nint), "lua");

    /// <summary>Whether values of a type can pass between C# and Lua.</summary>
    public static bool IsSupported(Type type) =>
        !type.IsByRefLike && !type.IsPointer && !type.IsFunctionPointer && !type.IsByRef
        && type != typeof(nint) && type != typeof(nuint);

    public static bool IsSupported(MethodBase method) =>
        !method.ContainsGenericParameters
        && (method is not MethodInfo { ReturnType: var result } || IsSupported(result))
        && method.GetParameters().All(p => IsSupported(p.ParameterType.IsByRef ? p.ParameterType.GetElementType()! : p.ParameterType));

    public static LuaCallback Getter(MemberInfo member) =>
        Compile(() => Expression.Block(Push(Access(member)), Expression.Constant(1)));

    public static LuaCallback Setter(MemberInfo member) => Compile(() =>
    {
        var target = Access(member);
        return Expression.Block(Expression.Assign(target, Argument(target.Type, 2)), Expression.Constant(0));
    });

    /// <summary>In Lua, the function returns the values of ref and out parameters as additional results.</summary>
    /// <param name="substitute">Called instead of the method, with the object as its first argument.</param>
    public static LuaCallback Method(MethodBase method, Delegate? substitute = null) => Compile(() => Body(method, substitute));

    static BlockExpression Body(MethodBase method, Delegate? substitute)
    {
        bool hasSelf = method is MethodInfo { IsStatic: false };
        int index = hasSelf ? 2 : 1;
        List<ParameterExpression> locals = [];
        List<Expression> assignments = [];
        List<Expression> arguments = [];
        List<Expression> outputs = [];
        foreach (var parameter in method.GetParameters())
        {
            var type = parameter.ParameterType;
            if (!type.IsByRef)
            {
                arguments.Add(Argument(parameter, type, index++));
                continue;
            }
            var local = Expression.Variable(type.GetElementType()!);
            locals.Add(local);
            arguments.Add(local);
            if (!parameter.IsOut)
                assignments.Add(Expression.Assign(local, Argument(parameter, local.Type, index++)));
            if (!parameter.IsIn)
                outputs.Add(Push(local));
        }

        Expression[] self = hasSelf ? [Self(method.DeclaringType!)] : [];
        Expression call = substitute != null ? Expression.Invoke(Expression.Constant(substitute), [.. self, .. arguments])
            : method is ConstructorInfo constructor ? Expression.New(constructor, arguments)
            : Expression.Call(self.FirstOrDefault(), (MethodInfo)method, arguments);
        bool returns = call.Type != typeof(void);
        var results = Expression.Constant(outputs.Count + (returns ? 1 : 0));
        return Expression.Block(locals, [.. assignments, returns ? Push(call) : call, .. outputs, results]);
    }

    /// <summary>Builds the expression on the first call: most setters are never used.</summary>
    static LuaCallback Compile(Func<Expression> body)
    {
        Expression<LuaCallback>? source = null;
        LuaCallback? run = null;
        int calls = 0;
        return (env, lua) =>
        {
            source ??= Expression.Lambda<LuaCallback>(body(), envParameter, luaParameter);
            run ??= source.Compile(preferInterpretation: true);
            if (calls < CallsBeforeCompiling && ++calls == CallsBeforeCompiling)
                Task.Run(() => run = source.Compile());
            return run(env, lua);
        };
    }

    static MemberExpression Access(MemberInfo member)
    {
        bool isStatic = member is FieldInfo { IsStatic: true }
            || member is PropertyInfo property && (property.GetMethod ?? property.SetMethod)!.IsStatic;
        return Expression.MakeMemberAccess(isStatic ? null : Self(member.DeclaringType!), member);
    }

    /// <summary>The object that a member belongs to. A struct isn't copied, so that changes to it are kept.</summary>
    static Expression Self(Type type) =>
        type.IsValueType ? Expression.Unbox(Argument(typeof(object), 1), type) : Argument(type, 1);

    static Expression Argument(ParameterInfo parameter, Type type, int index)
    {
        if (parameter.IsDefined(typeof(ParamArrayAttribute)))
            return Call(nameof(ReadParams), [type.GetElementType()!], envParameter, luaParameter, Expression.Constant(index));
        if (!parameter.HasDefaultValue)
            return Argument(type, index);
        Expression fallback = parameter.DefaultValue == null
            ? Expression.Default(type)
            : Expression.Convert(Expression.Constant(parameter.DefaultValue), type);
        return Expression.Condition(Call(nameof(IsAbsent), [], luaParameter, Expression.Constant(index)), fallback, Argument(type, index));
    }

    static MethodCallExpression Argument(Type type, int index) =>
        Expression.Call(envParameter, nameof(LuaEnv.Read), [type], luaParameter, Expression.Constant(index));

    static MethodCallExpression Push(Expression value) =>
        Expression.Call(envParameter, nameof(LuaEnv.Push), [value.Type], luaParameter, value);

    static MethodCallExpression Call(string name, Type[] types, params Expression[] arguments) =>
        Expression.Call(typeof(MemberCompiler), name, types, arguments);

    static bool IsAbsent(nint lua, int index) => lua_type(lua, index) <= LuaType.Nil;

    /// <summary>Reads the arguments of a "params" parameter. A script may also pass them as an array.</summary>
    static T?[] ReadParams<T>(LuaEnv env, nint lua, int index)
    {
        int count = Math.Max(lua_gettop(lua) - index + 1, 0);
        if (count == 1 && env.ReadObject(lua, index) is T[] given)
            return given;
        var items = new T?[count];
        for (int i = 0; i < count; i++)
            items[i] = env.Read<T>(lua, index + i);
        return items;
    }
}
