using System.Numerics;
using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>
/// A local animation: a list of timed actions for a creature. The creature receives messages as if they came from the server.
/// </summary>
[ForScripts]
public abstract partial class LocalAnimtorBase : Dispatcher
{
    /// <summary>An action with this end time never ends.</summary>
    public const float MaxEndTime = 1000;

    /// <summary>The layer of the creature. Nothing else uses it.</summary>
    protected const int LocalLayer = 10;

    float startTime;

    /// <summary>The index of the last action that was started.</summary>
    int runIndex = -1;

    public abstract LOCAL_ANIM CURRENT_ANIM_TYPE { get; }

    public COMMAND_ANIM CurrentAnimCommand { get; protected set; }

    public bool Enable { get; protected set; }

    /// <summary>Whether the animation is finished, and removed in the next frame.</summary>
    public bool NeedDestory { get; private set; }

    public List<AnimTask>? CurrentTimeline { get; protected set; }

    /// <summary>The index of the current action.</summary>
    public int CommandIndex { get; private set; }

    /// <summary>Draws the creature above everything else while the level changes.</summary>
    public Camera? LocalAnimtorCamera { get; private set; }

    public abstract void ReceiveCommand(COMMAND_ANIM command);

    public abstract void Start();

    /// <summary>Destroys everything that the animation created.</summary>
    public abstract void Destory();

    public abstract void PlayActionSound(WORM_ACTION_NAME action, bool loop);

    public abstract void ExecuteAction(WORM_ACTION_NAME action);

    public virtual void Finished()
    {
        Enable = false;
        Reset();
        NeedDestory = true;
    }

    public virtual void Reset()
    {
        CurrentTimeline = null;
        startTime = (float)Clock.GameTime;
        CommandIndex = 0;
        runIndex = -1;
        NeedDestory = false;
    }

    public virtual void Update()
    {
        if (CurrentTimeline == null)
            return;
        if (CommandIndex >= CurrentTimeline.Count)
        {
            Finished();
            return;
        }
        float elapsed = (float)Clock.GameTime - startTime;
        var entry = CurrentTimeline[CommandIndex];
        if (runIndex < CommandIndex)
        {
            runIndex = CommandIndex;
            ExecuteAction(entry.action);
            if (!entry.sound_loop)
                PlayActionSound(entry.action, loop: false);
        }
        if (entry.sound_loop)
            PlayActionSound(entry.action, loop: true);
        if (entry.end_time <= elapsed && entry.end_time != MaxEndTime)
            CommandIndex++;
    }

    public virtual void ResetCameraDeep()
    {
        if (LocalAnimtorCamera != null && Camera.Main is { } main)
            LocalAnimtorCamera.Depth = main.Depth;
    }

    /// <summary>Shows the creature above everything else, even while the level changes.</summary>
    public void MoveModel2GRoot()
    {
        if (CurrentModel?.Skin?.SkinObj is not { } creature)
            return;
        ChangeLayer(creature, from: 0, to: LocalLayer);
        CreateLocalAnimCamera();
    }

    /// <summary>Moves an object and its children to another layer. Children on a third layer, such as shadows, stay there.</summary>
    protected static void ChangeLayer(SceneObject shown, int from, int to)
    {
        if (shown.Layer == from)
            shown.Layer = to;
        foreach (var child in shown.Transform.Children)
            ChangeLayer(child.Object, from, to);
    }

    /// <summary>Creates a copy of the main camera that only sees the creature, and keeps it in the middle.</summary>
    protected void CreateLocalAnimCamera()
    {
        if (LocalAnimtorCamera != null || Camera.Main is not { } main || CurrentModel?.Skin?.SkinObj is not { } creature)
            return;
        var camera = LocalAnimtorCamera = new SceneObject("LocalAnimCamera").Add<Camera>();
        (camera.Depth, camera.CullingMask, camera.Clear) = (1, 1 << LocalLayer, ClearMode.Depth);
        (camera.Near, camera.Far, camera.FieldOfView) = (main.Near, main.Far, main.FieldOfView);
        camera.Transform.Rotation = main.Transform.Rotation;
        var (position, right) = (main.Transform.Position, main.Transform.Right);
        camera.Transform.Position = position - right * Vector3.Dot(position - creature.Transform.Position, right);
        camera.Transform.SetParent(creature.Transform, keepWorldPlace: true);
        main.CullingMask &= ~(1 << LocalLayer);
    }

    protected void RemoveLocalAnimCamera()
    {
        LocalAnimtorCamera?.Object.DestroyNow();
        LocalAnimtorCamera = null;
    }
}
