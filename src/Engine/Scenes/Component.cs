using System.Collections;

namespace Engine.Scenes;

/// <summary>
/// A part of a scene object that gives it looks or behaviour, called as its object lives. What can be set on it from
/// outside (see <see cref="Setting"/>) may be set before it wakes.
/// </summary>
[ForScripts]
public abstract class Component
{
    readonly RoutineRunner routines = new();
    bool enabled = true;
    bool awake;
    bool stepping;

    public SceneObject Object { get; internal set; } = null!;

    public Transform Transform => Object.Transform;

    /// <summary>False once it or its object was destroyed.</summary>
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

    /// <summary>Enabled, on an object that is active with all its parents.</summary>
    public bool Running { get; private set; }

    /// <summary>Had its <see cref="OnStart"/>.</summary>
    internal bool Started { get; private set; }

    /// <summary>Starts a stepwise task that ends with this component; its first step runs at once.</summary>
    public Routine StartRoutine(IEnumerator steps)
    {
        if (!Alive)
            throw new InvalidOperationException($"{GetType().Name} was destroyed and starts no tasks");
        if (!stepping)
            World.AddStepping(this);
        stepping = true;
        return routines.Start(steps);
    }

    /// <summary>Removes it from its object at once.</summary>
    public void Destroy()
    {
        if (!Alive)
            return;
        Alive = false;
        Object.Forget(this);
        Refresh();
        routines.StopAll();
        Call(Moment.Destroy);
    }

    /// <summary>Once, when added.</summary>
    protected virtual void OnWake() { }

    /// <summary>Once, before its first frame.</summary>
    protected virtual void OnStart() { }

    /// <summary>Each frame while running.</summary>
    protected virtual void OnFrame() { }

    /// <summary>Each frame while running, after everybody's <see cref="OnFrame"/> and tasks.</summary>
    protected virtual void OnLateFrame() { }

    protected virtual void OnEnabled() { }

    protected virtual void OnDisabled() { }

    protected virtual void OnDestroy() { }

    internal void Wake()
    {
        awake = true;
        Call(Moment.Wake);
        Refresh();
    }

    /// <summary>Brings <see cref="Running"/> in line with the object and the switch.</summary>
    internal void Refresh()
    {
        bool should = Alive && awake && enabled && Object.ActiveInScene;
        if (should == Running)
            return;
        Running = should;
        if (should && !Started)
            World.AddStarting(this);
        Call(should ? Moment.Enabled : Moment.Disabled);
    }

    internal void Start()
    {
        Started = true;
        Call(Moment.Start);
    }

    /// <returns>Whether any tasks are left.</returns>
    internal bool StepRoutines()
    {
        // The first step of a task may have destroyed its component.
        if (!Alive)
            routines.StopAll();
        else if (Object.ActiveInScene)
            routines.Step();
        return stepping = routines.Count > 0;
    }

    /// <summary>Calls the component's own code. What fails there is logged, and everybody else goes on.</summary>
    internal void Call(Moment moment)
    {
        try
        {
            switch (moment)
            {
                case Moment.Wake:
                    OnWake();
                    break;
                case Moment.Start:
                    OnStart();
                    break;
                case Moment.Frame:
                    OnFrame();
                    break;
                case Moment.LateFrame:
                    OnLateFrame();
                    break;
                case Moment.Enabled:
                    OnEnabled();
                    break;
                case Moment.Disabled:
                    OnDisabled();
                    break;
                case Moment.Destroy:
                    OnDestroy();
                    break;
            }
        }
        catch (Exception e)
        {
            Log.Error($"{GetType().Name}.On{moment} on \"{Object.Name}\"", e);
        }
    }

    internal enum Moment : byte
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
