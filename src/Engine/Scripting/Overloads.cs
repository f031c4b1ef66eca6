using System.Reflection;

namespace Engine.Scripting;

/// <summary>Chooses the overload that best fits the arguments of a script.</summary>
static class Overloads
{
    public static LuaCallback Of(MethodBase[] methods, string name)
    {
        if (methods.Length == 1)
            return MemberCompiler.Method(methods[0]);

        // Out parameters need no arguments. If only these differ, scripts get the overload that returns more.
        Overload[] overloads =
        [
            .. from method in methods.Where(MemberCompiler.IsSupported)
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
            return best?.Call(env, lua) ?? throw new ArgumentException($"no overload of '{name}' takes these arguments");
        };
    }
}
