using System.Reflection;

namespace Engine.Scripting;

/// <summary>Chooses among methods of one name by the arguments that a script gives.</summary>
static class Overloads
{
    public static LuaCallback Of(MethodBase[] methods, string name)
    {
        if (methods.Length == 1)
            return MemberCompiler.Method(methods[0]);

        // Of two that take the same, a script is given the one that tells more.
        Overload[] overloads =
        [
            .. from method in methods.Where(MemberCompiler.Passes)
               orderby method.GetParameters().Count(p => p.IsOut) descending
               select new Overload(method),
        ];
        return (env, lua) =>
        {
            Overload? best = null;
            int bestFit = LuaEnv.NoFit;
            foreach (var overload in overloads)
            {
                int fit = overload.Fit(env, lua);
                if (fit > bestFit)
                    (best, bestFit) = (overload, fit);
            }
            return best?.Call(env, lua) ?? throw new ArgumentException($"no form of '{name}' takes these arguments");
        };
    }
}
