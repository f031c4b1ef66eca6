using Engine;
using Engine.Kit;
using Engine.Scenes;
using Engine.Scripting;

namespace Game;

/// <summary>Tells a table of the panel's scripts how the object fares that it belongs to.</summary>
/// <remarks>
/// The table may have the functions Awake(self, object), Start(self, object), OnEnable(self), Update(self, seconds),
/// LateUpdate(self), FixedUpdate(self), OnDisable(self) and OnDestroy(self). Where it has any of OnBeginDrag(self, input),
/// OnDrag(self, input), OnEndDrag(self, input) and OnDrop(self, input), the player can drag from the object and drop on it.
/// </remarks>
public sealed class LuaComponent : Component
{
    /// <summary>Seconds between two fixed steps.</summary>
    const float FixedStep = 0.02f;

    /// <summary>A slow machine leaves out steps rather than fall behind more and more.</summary>
    const float LongestDelay = 0.1f;

    static readonly string[] drags = ["OnBeginDrag", "OnDrag", "OnEndDrag", "OnDrop"];

    static readonly string[] moments =
        ["Awake", "Start", "OnEnable", "Update", "LateUpdate", "FixedUpdate", "OnDisable", "OnDestroy", .. drags];

    static readonly List<LuaComponent> living = [];

    readonly Dictionary<string, LuaFunction> functions = [];
    Action<LuaTable, float>? update;
    Action<LuaTable>? lateUpdate;
    Action<LuaTable>? fixedUpdate;
    float delay;

    public LuaTable? luaTable { get; private set; }

    /// <summary>An object that is active already doesn't tell that it was enabled.</summary>
    public static LuaTable Add(SceneObject target, LuaTable table)
    {
        var added = target.Add<LuaComponent>();
        added.luaTable = table;
        foreach (string name in moments)
        {
            if (table.TryGet(name, out LuaFunction? function))
                added.functions[name] = function!;
        }
        added.update = added.functions.GetValueOrDefault("Update")?.As<Action<LuaTable, float>>();
        added.lateUpdate = added.functions.GetValueOrDefault("LateUpdate")?.As<Action<LuaTable>>();
        added.fixedUpdate = added.functions.GetValueOrDefault("FixedUpdate")?.As<Action<LuaTable>>();
        if (drags.Any(added.functions.ContainsKey))
            added.HearDrags();
        living.Add(added);
        added.Tell("Awake", target);
        return table;
    }

    /// <returns>The table, if it belongs to the object.</returns>
    public static LuaTable? Get(SceneObject target, LuaTable table) =>
        target.Components.OfType<LuaComponent>().FirstOrDefault(added => added.luaTable == table)?.luaTable;

    /// <summary>Takes them all off their objects, because their scripts are about to end.</summary>
    internal static void EndAll()
    {
        while (living is [.., var last])
            last.Destroy();
    }

    protected override void OnStart() => Tell("Start", Object);

    protected override void OnFrame()
    {
        if (fixedUpdate != null)
        {
            for (delay = Math.Min(delay + Clock.FrameTime, LongestDelay); delay >= FixedStep; delay -= FixedStep)
                fixedUpdate(luaTable!);
        }
        update?.Invoke(luaTable!, Clock.FrameTime);
    }

    protected override void OnLateFrame() => lateUpdate?.Invoke(luaTable!);

    protected override void OnEnabled() => Tell("OnEnable");

    protected override void OnDisabled() => Tell("OnDisable");

    protected override void OnDestroy()
    {
        living.Remove(this);
        Tell("OnDestroy");
    }

    void HearDrags()
    {
        var dragging = Object.GetOrAdd<Dragging>();
        dragging.Begun += input => Tell("OnBeginDrag", input);
        dragging.Moved += input => Tell("OnDrag", input);
        dragging.Ended += input => Tell("OnEndDrag", input);
        dragging.Dropped += input => Tell("OnDrop", input);
    }

    void Tell(string name, params ReadOnlySpan<object?> arguments)
    {
        if (functions.GetValueOrDefault(name) is { } function)
            function.Call([luaTable, .. arguments]);
    }
}
