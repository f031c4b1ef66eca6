using System.Collections;

namespace Engine.Scenes;

/// <summary>
/// The base of components, which define the look or behaviour of scene objects. Properties (see <see cref="Setting"/>) can
/// be set before <see cref="OnWake"/>.
/// </summary>
[ForScripts]
public abstract class Component
{
    readonly RoutineRunner routines = new();
    bool enabled = true;
    bool awake;
    bool hasRoutines;

    public SceneObject Object { get; internal set; } = null!;

    public Transform Transform => Object.Transform;

    /// <summary>False after the component or its object was destroyed.</summary>
    public bool Alive { get; private set; } = true;

    public bool Enabled
    {
        get => enabled;
        set
        {
            enabled = value;
            Refresh();
        }
    }

    /// <summary>Whether the component is enabled, and its object and all parents are active.</summary>
    public bool Running { get; private set; }

    /// <summary>Whether <see cref="OnStart"/> was called.</summary>
    internal bool Started { get; private set; }

    /// <summary>Starts a coroutine that stops when the component is destroyed. Its first step runs immediately.</summary>
    public Routine StartRoutine(IEnumerator steps)
    {
        if (!Alive)
            throw new InvalidOperationException($"{GetType().Name} was destroyed and can't start coroutines");
        if (!hasRoutines)
            World.AddWithRoutines(this);
        hasRoutines = true;
        return routines.Start(steps);
    }

    /// <summary>Removes the component from its object immediately.</summary>
    public void Destroy()
    {
        if (!Alive)
            return;
        Alive = false;
        Object.Detach(this);
        Refresh();
        routines.StopAll();
        Call(Callback.Destroy);
    }

    /// <summary>Called once, when the component is added.</summary>
    protected virtual void OnWake() { }

    /// <summary>Called once, before the first frame.</summary>
    protected virtual void OnStart() { }

    /// <summary>Called in each frame while the component is running.</summary>
    protected virtual void OnFrame() { }

    /// <summary>
    /// Called in each frame while the component is running, after <see cref="OnFrame"/> and the coroutines of all
    /// components.
    /// </summary>
    protected virtual void OnLateFrame() { }

    protected virtual void OnEnabled() { }

    protected virtual void OnDisabled() { }

    protected virtual void OnDestroy() { }

    internal void Wake()
    {
        awake = true;
        Call(Callback.Wake);
        Refresh();
    }

    /// <summary>Updates <see cref="Running"/>.</summary>
    internal void Refresh()
    {
        bool shouldRun = Alive && awake && enabled && Object.ActiveInScene;
        if (shouldRun == Running)
            return;
        Running = shouldRun;
        if (shouldRun && !Started)
            World.AddStarting(this);
        Call(shouldRun ? Callback.Enabled : Callback.Disabled);
    }

    internal void Start()
    {
        Started = true;
        Call(Callback.Start);
    }

    /// <returns>Whether there are more steps.</returns>
    internal bool StepRoutines()
    {
        // The first step of a coroutine may have destroyed the component.
        if (!Alive)
            routines.StopAll();
        else if (Object.ActiveInScene)
            routines.Step();
        return hasRoutines = routines.Count > 0;
    }

    /// <summary>
    /// Calls a method of the component. Exceptions are logged, so that they don't affect other components.
    /// </summary>
    internal void Call(Callback callback)
    {
        try
        {
            switch (callback)
            {
                case Callback.Wake:
                    OnWake();
                    break;
                case Callback.Start:
                    OnStart();
                    break;
                case Callback.Frame:
                    OnFrame();
                    break;
                case Callback.LateFrame:
                    OnLateFrame();
                    break;
                case Callback.Enabled:
                    OnEnabled();
                    break;
                case Callback.Disabled:
                    OnDisabled();
                    break;
                case Callback.Destroy:
                    OnDestroy();
                    break;
            }
        }
        catch (Exception e)
        {
            Log.Error($"{GetType().Name}.On{callback} of \"{Object.Name}\" failed", e);
        }
    }

    internal enum Callback : byte
    {
        Wake,
        Start,
        Frame,
        LateFrame,
        Enabled,
        Disabled,
        Destroy,
    }
}
