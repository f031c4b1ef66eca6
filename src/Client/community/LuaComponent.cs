using Engine;
using Engine.Kit;
using Engine.Scenes;
using Engine.Scripting;

namespace Game;

/// <summary>Adds a Lua table to an object. Calls the table's functions when the object is started, updated, dragged and so on.</summary>
/// <remarks>
/// The table may have the functions Awake(self, object), Start(self, object), OnEnable(self), Update(self, seconds),
/// LateUpdate(self), FixedUpdate(self), OnDisable(self) and OnDestroy(self). If it has any of OnBeginDrag(self, input),
/// OnDrag(self, input), OnEndDrag(self, input) and OnDrop(self, input), the player can drag from the object and drop on it.
/// </remarks>
public sealed class LuaComponent : Component
{
    /// <summary>Seconds between two calls of FixedUpdate.</summary>
    const float FixedStep = 0.02f;

    /// <summary>
    /// On a slow machine, calls of FixedUpdate are skipped. Otherwise, they would take longer and longer to catch up.
    /// </summary>
    const float MaxPendingTime = 0.1f;

    static readonly string[] dragFunctions = ["OnBeginDrag", "OnDrag", "OnEndDrag", "OnDrop"];

    static readonly string[] functionNames =
        ["Awake", "Start", "OnEnable", "Update", "LateUpdate", "FixedUpdate", "OnDisable", "OnDestroy", .. dragFunctions];

    static readonly List<LuaComponent> instances = [];

    readonly Dictionary<string, LuaFunction> functions = [];
    Action<LuaTable, float>? update;
    Action<LuaTable>? lateUpdate;
    Action<LuaTable>? fixedUpdate;
    /// <summary>The seconds for which FixedUpdate still has to be called.</summary>
    float pendingTime;

    public LuaTable? luaTable { get; private set; }

    /// <summary>Doesn't call OnEnable if the object is already active.</summary>
    public static LuaTable Add(SceneObject target, LuaTable table)
    {
        var added = target.Add<LuaComponent>();
        added.luaTable = table;
        foreach (string name in functionNames)
        {
            if (table.TryGet(name, out LuaFunction? function))
                added.functions[name] = function!;
        }
        added.update = added.functions.GetValueOrDefault("Update")?.As<Action<LuaTable, float>>();
        added.lateUpdate = added.functions.GetValueOrDefault("LateUpdate")?.As<Action<LuaTable>>();
        added.fixedUpdate = added.functions.GetValueOrDefault("FixedUpdate")?.As<Action<LuaTable>>();
        if (dragFunctions.Any(added.functions.ContainsKey))
            added.ForwardDrags();
        instances.Add(added);
        added.Call("Awake", target);
        return table;
    }

    /// <returns>The table if it was added to the object, otherwise null.</returns>
    public static LuaTable? Get(SceneObject target, LuaTable table) =>
        target.Components.OfType<LuaComponent>().FirstOrDefault(added => added.luaTable == table)?.luaTable;

    /// <summary>Removes all tables from their objects, because their Lua environment is about to be disposed.</summary>
    internal static void DestroyAll()
    {
        while (instances is [.., var last])
            last.Destroy();
    }

    protected override void OnStart() => Call("Start", Object);

    protected override void OnFrame()
    {
        if (fixedUpdate != null)
        {
            for (pendingTime = Math.Min(pendingTime + Clock.FrameTime, MaxPendingTime); pendingTime >= FixedStep; pendingTime -= FixedStep)
                fixedUpdate(luaTable!);
        }
        update?.Invoke(luaTable!, Clock.FrameTime);
    }

    protected override void OnLateFrame() => lateUpdate?.Invoke(luaTable!);

    protected override void OnEnabled() => Call("OnEnable");

    protected override void OnDisabled() => Call("OnDisable");

    protected override void OnDestroy()
    {
        instances.Remove(this);
        Call("OnDestroy");
    }

    void ForwardDrags()
    {
        var dragging = Object.GetOrAdd<Dragging>();
        dragging.Begun += input => Call("OnBeginDrag", input);
        dragging.Moved += input => Call("OnDrag", input);
        dragging.Ended += input => Call("OnEndDrag", input);
        dragging.Dropped += input => Call("OnDrop", input);
    }

    void Call(string name, params ReadOnlySpan<object?> arguments)
    {
        if (functions.GetValueOrDefault(name) is { } function)
            function.Call([luaTable, .. arguments]);
    }
}
