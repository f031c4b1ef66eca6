using System.Reflection;

namespace Engine.Scripting;

/// <summary>Chooses among methods of one name by the arguments that a script gives.</summary>
static class Overloads
{
    public static LuaCallback Of(MethodBase[] methods, string name)
    {
        if (methods.Length == 1)
            return MemberCompiler.Method(methods[0]);
        Overload[] overloads = [.. methods.Where(MemberCompiler.Passes).Select(m => new Overload(m))];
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
