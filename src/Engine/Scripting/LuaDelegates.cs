/*
 * Turns a Lua function into a delegate of a requested type by compiling expression trees. Create
 * looks up the type's factory, which Factory builds on first use, and passes it the function that
 * the new delegate will capture. Each call of that delegate then pushes its arguments, runs the
 * function and reads back results through the LuaEnv of that function.
 */
using System.Linq.Expressions;
using System.Runtime.CompilerServices;

namespace Engine.Scripting;

/// <summary>Makes delegates that call a Lua function. Once its environment is disposed, they do nothing.</summary>
static class LuaDelegates
{
    static readonly ConditionalWeakTable<Type, Func<LuaFunction, Delegate>> factories = [];

    public static Delegate Create(Type type, LuaFunction function) => factories.GetValue(type, Factory)(function);

    /// <summary>
    /// Compiles a function that creates delegates of this type. For example:
    /// function => (a, ref b) => { lua = env.Begin(function); push a, b; env.Invoke(); b = second result; return the first; }
    /// </summary>
    static Func<LuaFunction, Delegate> Factory(Type type)
    {
        var invoke = type.GetMethod("Invoke")!;
        var function = Expression.Parameter(typeof(LuaFunction), "function");
        var env = Expression.Property(function, nameof(LuaReference.Environment));
        var lua = Expression.Variable(typeof(nint), "lua");
        var declared = invoke.GetParameters();
        var parameters = declared.Select(p => Expression.Parameter(p.ParameterType, p.Name)).ToArray();
        // A ref parameter is in both lists, an out parameter only in outputs and an in parameter
        // only in inputs.
        var inputs = parameters.Where((_, i) => !declared[i].IsOut).ToArray();
        var outputs = parameters.Where((p, i) => p.IsByRef && !declared[i].IsIn).ToArray();
        var count = Expression.Constant(inputs.Length);

        Expression Call(string name, Type[] types, params Expression[] arguments) => Expression.Call(env, name, types, arguments);
        List<Expression> body = [Expression.Assign(lua, Call(nameof(LuaEnv.Begin), [], function, count))];
        body.AddRange(inputs.Select(p => Call(nameof(LuaEnv.Push), [p.Type], lua, p)));
        bool returns = invoke.ReturnType != typeof(void);
        if (outputs.Length == 0)
        {
            body.Add(Call(nameof(LuaEnv.End), returns ? [invoke.ReturnType] : [], lua, count));
        }
        else
        {
            int results = outputs.Length + (returns ? 1 : 0);
            body.Add(Call(nameof(LuaEnv.Invoke), [], lua, count, Expression.Constant(results)));
            // Indexes count back from the stack's top. With a return value and two outputs,
            // results is 3: the return value is at -3, the outputs at -2 and -1.
            Expression Result(Type t, int i) => Call(nameof(LuaEnv.Read), [t], lua, Expression.Constant(i - results));
            var assigned = outputs.Select((p, i) => Expression.Assign(p, Result(p.Type, i + results - outputs.Length)));
            Expression result = returns ? Result(invoke.ReturnType, 0) : Expression.Empty();
            // Read can throw, so Finish must run in a finally block to keep the stack balanced.
            // Invoke stays outside because it cleans up itself when it fails.
            body.Add(Expression.TryFinally(
                Expression.Block([.. assigned, result]),
                Call(nameof(LuaEnv.Finish), [], lua, Expression.Constant(results))));
        }
        // Tested on each call, not at creation, because a delegate can outlive its environment.
        var call = Expression.Condition(
            Expression.Property(env, nameof(LuaEnv.Disposed)), Expression.Default(invoke.ReturnType),
            Expression.Block(invoke.ReturnType, [lua], body), invoke.ReturnType);
        var lambda = Expression.Lambda(type, call, parameters);
        return Expression.Lambda<Func<LuaFunction, Delegate>>(lambda, function).Compile();
    }
}
