using System.Reflection;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>Chooses among methods of one name by the arguments that a script gives.</summary>
sealed class Overloads
{
    readonly Overload[] overloads;
    readonly string name;

    Overloads(MethodBase[] methods, string name)
    {
        overloads = [.. methods.Select(m => new Overload(m))];
        this.name = name;
    }

    public static LuaCallback Of(MethodBase[] methods, string name) =>
        methods.Length == 1 ? MemberCompiler.Method(methods[0]) : new Overloads([.. methods.Where(MemberCompiler.Passes)], name).Call;

    int Call(LuaEnv env, nint lua)
    {
        Overload? best = null;
        int bestFit = LuaEnv.NoFit;
        foreach (var overload in overloads)
        {
            int fit = overload.Fit(env, lua);
            if (fit > bestFit)
            {
                (best, bestFit) = (overload, fit);
            }
        }
        return best?.Call(env, lua) ?? throw new ArgumentException($"no form of '{name}' takes these arguments");
    }

    sealed class Overload(MethodBase method)
    {
        readonly int first = method is MethodInfo { IsStatic: false } ? 2 : 1;
        readonly Parameter[] parameters = [.. method.GetParameters().Where(p => !p.IsOut).Select(p => new Parameter(p))];
        LuaCallback? call;

        public int Call(LuaEnv env, nint lua) => (call ??= MemberCompiler.Method(method))(env, lua);

        /// <summary>How well the arguments fit; a form that needs none of its optional parameters wins over one that does.</summary>
        public int Fit(LuaEnv env, nint lua)
        {
            const int weight = 8;
            int given = lua_gettop(lua) - first + 1;
            bool open = parameters is [.., { Rest: not null }];
            int plain = open ? parameters.Length - 1 : parameters.Length;
            if (given > plain && !open)
            {
                return LuaEnv.NoFit;
            }
            int total = (plain > given ? weight / 2 : weight) - (open ? 1 : 0);
            for (int i = 0; i < Math.Max(given, plain); i++)
            {
                if (i >= given)
                {
                    if (!parameters[i].IsOptional)
                    {
                        return LuaEnv.NoFit;
                    }
                    continue;
                }
                int fit = env.Fit(lua, first + i, i < plain ? parameters[i].Type : parameters[^1].Rest!);
                if (fit == LuaEnv.NoFit)
                {
                    return LuaEnv.NoFit;
                }
                total += fit * weight;
            }
            return total;
        }
    }

    readonly struct Parameter(ParameterInfo parameter)
    {
        public readonly Type Type = parameter.ParameterType.IsByRef ? parameter.ParameterType.GetElementType()! : parameter.ParameterType;
        public readonly bool IsOptional = parameter.HasDefaultValue;

        /// <summary>The type of each further argument, for a "params" parameter.</summary>
        public readonly Type? Rest = parameter.IsDefined(typeof(ParamArrayAttribute)) ? parameter.ParameterType.GetElementType() : null;
    }
}
