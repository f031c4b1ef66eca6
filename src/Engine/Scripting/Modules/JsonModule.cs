using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>The module "rapidjson": JSON texts as Lua values.</summary>
/// <remarks>
/// <c>encode(value)</c> gives a text. <c>decode(text)</c> gives a value, or nil and a message when the text is no JSON.
/// <c>null</c> stands for JSON's null, which a Lua table can't hold; <c>array(table)</c> marks a table that stays an array
/// when it is empty, as those from decode are.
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
