using System.Globalization;
using System.Numerics;
using Engine;
using PallixResource;

namespace Game;

/// <summary>An area where quests are accepted or handed in. It is only active while the player can do so.</summary>
[ForScripts]
public sealed class Trigger
{
    /// <summary>The player's name in the tables.</summary>
    const string Player = "\"player\"";

    readonly TriggerArea area;
    readonly int id;
    readonly List<TriggerEvent> enterEvent;
    readonly List<TriggerEvent> exitEvent;

    /// <summary>How many units of each type must be in the area. If empty, the trigger fires as soon as it is active.</summary>
    readonly Dictionary<string, int> prefabNums = [];

    readonly bool isBroken;

    public Trigger(Restrigger row)
    {
        (id, isPlayer) = (row.ID, row.Prefab == Player);
        area = new TriggerArea(row);
        (enterEvent, exitEvent) = (ParseEvents(row.EnterEvent), ParseEvents(row.ExitEvent));
        if (isPlayer || row.Prefab.Length == 0)
            return;
        string[] prefabs = row.Prefab.Split(','), numbers = row.Num.Split(',');
        isBroken = prefabs.Length != numbers.Length || row.Num.Length == 0;
        if (isBroken)
            Log.Error($"Trigger表配置错误！Prefab与Num数量不匹配！ID-->{id}"); // "Prefab and Num must have the same number of values"
        foreach (var (prefab, number) in prefabs.Zip(numbers))
        {
            if (int.TryParse(number, CultureInfo.InvariantCulture, out int count))
                prefabNums[prefab.Trim('"')] = count;
        }
    }

    /// <summary>What happens to a quest.</summary>
    [ForScripts]
    public enum TEventTypeE
    {
        ReceiveTask = 1,
        SubmitTask,
    }

    /// <summary>Whether the trigger reacts to the player instead of other units.</summary>
    public bool isPlayer { get; set; }

    public bool isActive { get; set; }

    /// <summary>Whether the player, or all required units, are in the area.</summary>
    public bool Boom
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            (value ? GameEvents.Trigger_Event_Enter : GameEvents.Trigger_Event_Exit).Raise(value ? enterEvent : exitEvent);
        }
    }

    public void OnTaskRefresh() => isActive = !isBroken && enterEvent.Concat(exitEvent).Any(static triggerEvent =>
            triggerEvent.type == TEventTypeE.ReceiveTask || GameApp.Instance.TaskManager.ActiveDict.ContainsKey(triggerEvent.Task));

    public void DetectionOnUpdate()
    {
        if (isActive && isPlayer && area.Center is { } center && GameApp.Instance.UnitManager.Self?.Skin is { } player)
            Boom = area.Contains(player.Position, center);
    }

    public bool Detection(Vector3 position) => area.Center is { } center && area.Contains(position, center);

    /// <summary>Counts the units in the area. Called twice per second.</summary>
    public void DetectionOnSecond()
    {
        if (isActive && !isPlayer && area.Center is { } center)
            Boom = prefabNums.All(kind => Count(kind.Key, center) >= kind.Value);
    }

    public void DetectionOnCreatedUnit(UnitBase unit)
    {
        if (!isPlayer && prefabNums.ContainsKey(unit.Data!.Prefab))
            DetectionOnSecond();
    }

    int Count(string prefab, Vector3 center) =>
        GameApp.Instance.UnitManager.UnitLst.Count(unit => unit.Alive && unit.Data.Prefab == prefab && area.Contains(unit.Skin.Position, center));

    List<TriggerEvent> ParseEvents(string events)
    {
        var parsed = new List<TriggerEvent>();
        foreach (string entry in events.Split(';'))
        {
            if (entry.Split(',') is [var type, var value, ..] && Enum.TryParse(type, out TEventTypeE kind))
                parsed.Add(new TriggerEvent(kind, value, id));
        }
        return parsed;
    }

    /// <summary>The area: at a fixed position, or around the latest unit of a type.</summary>
    sealed class TriggerArea
    {
        const int AtPosition = 1;
        const int AroundUnit = 2;
        const int Rectangle = 1;
        const int Circle = 2;

        readonly int shape;
        readonly Vector2 halfSize;
        readonly Vector3? position;
        readonly string? prefab;

        public TriggerArea(Restrigger row)
        {
            var range = FromHundredths(row.AreaRange) / 2;
            (shape, halfSize) = (row.Shape, range);
            if (row.Point == AroundUnit)
                prefab = row.AreaPoint.Split(',')[0].Trim('"');
            else
                position = row.Point == AtPosition && FromHundredths(row.AreaPoint) is var point ? new Vector3(point.X, 0, point.Y) : Vector3.Zero;
        }

        /// <summary>Null while there is no such unit.</summary>
        public Vector3? Center
        {
            get
            {
                if (position != null)
                    return position;

                // Called in each frame, so it mustn't allocate.
                var units = GameApp.Instance.UnitManager.UnitLst;
                for (int i = units.Count - 1; i >= 0; i--)
                {
                    if (units[i] is { Alive: true } unit && unit.Data.Prefab == prefab)
                        return unit.Skin.Position;
                }
                return null;
            }
        }

        public bool Contains(Vector3 point, Vector3 center)
        {
            var offset = new Vector2(point.X - center.X, point.Z - center.Z);
            return shape switch
            {
                Rectangle => Math.Abs(offset.X) < halfSize.X && Math.Abs(offset.Y) < halfSize.Y,
                Circle => offset.LengthSquared() < halfSize.X * halfSize.X,
                _ => false,
            };
        }

        static Vector2 FromHundredths(string text)
        {
            string[] pieces = text.Split(',');
            return new Vector2(Number(pieces[0]), Number(pieces.Length > 1 ? pieces[1] : "")) / 100;
        }

        static float Number(string text) => float.TryParse(text, CultureInfo.InvariantCulture, out float number) ? number : 0;
    }
}

/// <param name="value">The quest's id.</param>
[ForScripts]
public sealed record TriggerEvent(Trigger.TEventTypeE type, string value, int triggerID)
{
    /// <summary>0 if the value isn't a number.</summary>
    public int Task => int.TryParse(value, CultureInfo.InvariantCulture, out int task) ? task : 0;
}
