using Engine;
using Engine.Scenes;
using Engine.Scripting;

namespace Game;

/// <summary>Tells a table of the panel's scripts how the object fares that it belongs to.</summary>
/// <remarks>
/// The table may have the functions Awake(self, object), Start(self, object), OnEnable(self), Update(self, seconds),
/// LateUpdate(self), OnDisable(self) and OnDestroy(self).
/// </remarks>
public sealed class LuaComponent : Component
{
    static readonly List<LuaComponent> living = [];

    readonly Dictionary<string, LuaFunction> functions = [];
    Action<LuaTable, float>? update;
    Action<LuaTable>? lateUpdate;

    public LuaTable? luaTable { get; private set; }

    /// <summary>An object that is active already doesn't tell that it was enabled.</summary>
    public static LuaTable Add(SceneObject target, LuaTable table)
    {
        var added = target.Add<LuaComponent>();
        added.luaTable = table;
        foreach (string name in new[] { "Awake", "Start", "OnEnable", "Update", "LateUpdate", "OnDisable", "OnDestroy" })
        {
            if (table.TryGet(name, out LuaFunction? function))
                added.functions[name] = function!;
        }
        added.update = added.functions.GetValueOrDefault("Update")?.As<Action<LuaTable, float>>();
        added.lateUpdate = added.functions.GetValueOrDefault("LateUpdate")?.As<Action<LuaTable>>();
        living.Add(added);
        added.Tell("Awake", target);
        return table;
    }

    /// <summary>Takes them all off their objects, because their scripts are about to end.</summary>
    internal static void EndAll()
    {
        while (living is [.., var last])
            last.Destroy();
    }

    protected override void OnStart() => Tell("Start", Object);

    protected override void OnFrame() => update?.Invoke(luaTable!, Clock.FrameTime);

    protected override void OnLateFrame() => lateUpdate?.Invoke(luaTable!);

    protected override void OnEnabled() => Tell("OnEnable");

    protected override void OnDisabled() => Tell("OnDisable");

    protected override void OnDestroy()
    {
        living.Remove(this);
        Tell("OnDestroy");
    }

    void Tell(string name, params ReadOnlySpan<object?> arguments)
    {
        if (functions.GetValueOrDefault(name) is { } function)
            function.Call([luaTable, .. arguments]);
    }
}
