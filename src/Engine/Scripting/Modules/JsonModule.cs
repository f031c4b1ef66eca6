using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>The Lua module "rapidjson", which reads and writes JSON.</summary>
/// <remarks>
/// <c>encode(value)</c> returns JSON. <c>decode(text)</c> returns a value, or nil and a message if the text isn't valid JSON.
/// <c>null</c> represents JSON's null, which a Lua table can't hold. <c>array(table)</c> marks a table as an array, even if it is
/// empty; decode does so too.
/// </remarks>
public static class JsonModule
{
    public static void AddTo(LuaEnv env)
    {
        var marks = new JsonMarks(env.NewTable());
        var module = env.NewTable();
        module["encode"] = env.Function(new JsonEncoder(env, marks).Encode);
        module["decode"] = env.Function(new JsonDecoder(env, marks).Decode);
        module["array"] = env.Function((env, lua) =>
        {
            if (lua_type(lua, 1) != LuaType.Table)
                lua_createtable(lua, 0, 0);
            env.PushObject(lua, marks.Array);
            lua_setmetatable(lua, -2);
            return 1;
        });
        module["null"] = marks.Null;
        env.AddModule("rapidjson", module);
    }
}
