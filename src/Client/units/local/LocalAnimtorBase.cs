using System.Numerics;
using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>
/// A local animation: a list of timed actions for one creature, which hears the same messages as if the server had sent them.
/// </summary>
[ForScripts]
public abstract partial class LocalAnimtorBase : Dispatcher
{
    /// <summary>An entry with this end never ends.</summary>
    public const float MaxEndTime = 1000;

    /// <summary>Nothing else stands on it.</summary>
    protected const int LocalLayer = 10;

    float currentTime;

    /// <summary>The entry whose action ran last.</summary>
    int runIndex = -1;

    public abstract LOCAL_ANIM CURRENT_ANIM_TYPE { get; }

    public COMMAND_ANIM CurrentAnimCommand { get; protected set; }

    public bool Enable { get; protected set; }

    /// <summary>It is finished, and goes with the next frame.</summary>
    public bool NeedDestory { get; private set; }

    public List<AnimTask>? CurrentTimeline { get; protected set; }

    /// <summary>The current entry.</summary>
    public int CommandIndex { get; private set; }

    /// <summary>Shows the creature above everything while the scene changes.</summary>
    public Camera? LocalAnimtorCamera { get; private set; }

    public abstract void ReceiveCommand(COMMAND_ANIM command);

    public abstract void Start();

    /// <summary>Releases what it has made.</summary>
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
        currentTime = (float)Clock.GameTime;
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
        float elapsed = (float)Clock.GameTime - currentTime;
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

    /// <summary>Makes a camera that looks as the main one does, but only at the creature, which is in its middle and keeps it there.</summary>
    protected void CreateLocalAnimCamera()
    {
        if (LocalAnimtorCamera != null || Camera.Main is not { } main || CurrentModel?.Skin?.SkinObj is not { } creature)
            return;
        var camera = LocalAnimtorCamera = new SceneObject("LocalAnimCamera").Add<Camera>();
        (camera.Depth, camera.CullingMask, camera.Clear) = (1, 1 << LocalLayer, ClearMode.Depth);
        (camera.Near, camera.Far, camera.FieldOfView) = (main.Near, main.Far, main.FieldOfView);
        camera.Transform.Rotation = main.Transform.Rotation;
        var (place, right) = (main.Transform.Position, main.Transform.Right);
        camera.Transform.Position = place - right * Vector3.Dot(place - creature.Transform.Position, right);
        camera.Transform.SetParent(creature.Transform, keepWorldPlace: true);
        main.CullingMask &= ~(1 << LocalLayer);
    }

    protected void RemoveLocalAnimCamera()
    {
        LocalAnimtorCamera?.Object.DestroyNow();
        LocalAnimtorCamera = null;
    }
}
