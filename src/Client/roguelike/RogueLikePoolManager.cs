using Engine;
using Engine.Assets;
using Engine.Scenes;

namespace Game;

/// <summary>Keeps what a room gives back for the next room that looks alike.</summary>
[NotReplaceable]
public sealed class RogueLikePoolManager
{
    readonly SceneObject poolNode;

    /// <param name="root">All of it hangs there, and ends with it.</param>
    public RogueLikePoolManager(SceneObject root)
    {
        poolNode = new SceneObject("RoguelikePool", root.Transform) { Active = false };
        var effects = new SceneObject("RoguelikeEffect", root.Transform);
        RoomPool = new TemplatePool("RoguelikeRoomData/1000/RoomPrefab/{0}.prefab", poolNode.Transform, root.Transform);
        EffectPool = new TemplatePool("Effect/1001/Prefabs/{0}.prefab", poolNode.Transform, effects.Transform);
    }

    /// <summary>Rooms by the numbers of their templates.</summary>
    public TemplatePool RoomPool { get; }

    public TemplatePool EffectPool { get; }

    public DoorPoolOfRun DoorPool { get; } = new();

    /// <summary>What was made from numbered templates.</summary>
    public sealed class TemplatePool(string path, Transform hidden, Transform shown)
    {
        const int PoolCount = 10;

        readonly Dictionary<int, Stack<SceneObject>> held = [];

        public void Push(int number, SceneObject used)
        {
            if (!held.TryGetValue(number, out var stack))
                held[number] = stack = [];
            if (stack.Count == PoolCount)
            {
                used.Destroy();
                return;
            }
            used.Transform.SetParent(hidden, keepWorldPlace: false);
            stack.Push(used);
        }

        /// <summary>An empty object if there is no such template.</summary>
        public SceneObject Pop(int number)
        {
            if (!held.TryGetValue(number, out var stack) || !stack.TryPop(out var found))
            {
                string file = string.Format(path, number);
                found = RM.GetInstance().LoadResource<ObjectTemplate>(file, 1)?.Instantiate() ?? Missing(file);
            }
            found.Transform.SetParent(shown, keepWorldPlace: false);
            return found;
        }

        static SceneObject Missing(string file)
        {
            Log.Error($"The dungeon has no \"{file}\"");
            return new SceneObject(file);
        }
    }

    /// <summary>Doors by their kind.</summary>
    public sealed class DoorPoolOfRun
    {
        readonly Dictionary<Type, Stack<IRogueLikeDoor>> held = [];

        public void Push(IRogueLikeDoor door)
        {
            if (!held.TryGetValue(door.GetType(), out var stack))
                held[door.GetType()] = stack = [];
            stack.Push(door);
        }

        public T Pop<T>() where T : IRogueLikeDoor, new() =>
            held.TryGetValue(typeof(T), out var stack) && stack.TryPop(out var door) ? (T)door : new T();
    }
}
