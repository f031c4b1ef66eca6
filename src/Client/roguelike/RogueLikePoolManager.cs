/*
 * Keeps used rooms and effects in stacks by template id, parented to an inactive node, until Pop
 * moves one back under the parent for objects in use. A template is loaded only when no object
 * with its id is waiting. Doors have a simpler pool, keyed by class, which doesn't touch the
 * scene. An object must be pushed with the id it was popped with, because nothing here checks it.
 */
using Engine;
using Engine.Assets;
using Engine.Scenes;

namespace Game;

/// <summary>Pools the objects of rooms, so that the next rooms can reuse them.</summary>
[NotReplaceable]
public sealed class RogueLikePoolManager
{
    readonly SceneObject poolNode;

    /// <param name="root">The parent of all objects. They are destroyed with it.</param>
    public RogueLikePoolManager(SceneObject root)
    {
        poolNode = new SceneObject("RoguelikePool", root.Transform) { Active = false };
        var effects = new SceneObject("RoguelikeEffect", root.Transform);
        // Pop replaces {0} by the template id, so id 7 loads RoomPrefab/7.prefab.
        RoomPool = new TemplatePool("RoguelikeRoomData/1000/RoomPrefab/{0}.prefab", poolNode.Transform, root.Transform);
        EffectPool = new TemplatePool("Effect/1001/Prefabs/{0}.prefab", poolNode.Transform, effects.Transform);
    }

    /// <summary>Rooms by template id.</summary>
    public TemplatePool RoomPool { get; }

    public TemplatePool EffectPool { get; }

    public DoorPoolOfRun DoorPool { get; } = new();

    /// <summary>Objects by template id.</summary>
    public sealed class TemplatePool(string path, Transform hidden, Transform shown)
    {
        /// <summary>
        /// The limit for each template id, not for the whole pool. Push destroys an eleventh object
        /// of the same id.
        /// </summary>
        const int PoolCount = 10;

        readonly Dictionary<int, Stack<SceneObject>> pooled = [];

        public void Push(int templateId, SceneObject used)
        {
            if (!pooled.TryGetValue(templateId, out var stack))
                pooled[templateId] = stack = [];
            if (stack.Count == PoolCount)
            {
                used.Destroy();
                return;
            }
            used.Transform.SetParent(hidden, keepWorldPlace: false);
            stack.Push(used);
        }

        /// <summary>Returns an empty object if the template doesn't exist.</summary>
        public SceneObject Pop(int templateId)
        {
            // An id that was never pushed has no stack, and one whose objects are all in use has
            // an empty stack. Both need a new object.
            if (!pooled.TryGetValue(templateId, out var stack) || !stack.TryPop(out var found))
            {
                string file = string.Format(path, templateId);
                found = RM.GetInstance().LoadResource<ObjectTemplate>(file)?.Instantiate() ?? Missing(file);
            }
            found.Transform.SetParent(shown, keepWorldPlace: false);
            return found;
        }

        /// <summary>
        /// Once pushed, the empty object is reused like any other, without another attempt to load
        /// the template.
        /// </summary>
        static SceneObject Missing(string file)
        {
            Log.Error($"The dungeon's template \"{file}\" is missing");
            return new SceneObject(file);
        }
    }

    /// <summary>Doors by class.</summary>
    public sealed class DoorPoolOfRun
    {
        readonly Dictionary<Type, Stack<IRogueLikeDoor>> pooled = [];

        public void Push(IRogueLikeDoor door)
        {
            if (!pooled.TryGetValue(door.GetType(), out var stack))
                pooled[door.GetType()] = stack = [];
            stack.Push(door);
        }

        /// <summary>
        /// The cast can't fail, because Push files each door under its exact runtime class.
        /// </summary>
        public T Pop<T>() where T : IRogueLikeDoor, new() =>
            pooled.TryGetValue(typeof(T), out var stack) && stack.TryPop(out var door) ? (T)door : new T();
    }
}
