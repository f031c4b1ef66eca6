using System.Collections;

namespace Engine.Scenes;

/// <summary>A part of a scene object that gives it looks or behaviour, called as its object lives.</summary>
public abstract class Component
{
    readonly RoutineRunner routines = new();
    bool enabled = true;
    bool started;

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

    /// <summary>Starts a stepwise task that ends with this component; its first step runs at once.</summary>
    public Routine StartRoutine(IEnumerator steps) => routines.Start(steps);

    public void StopRoutines() => routines.StopAll();

    /// <summary>Removes it from its object at once.</summary>
    public void Destroy()
    {
        if (!Alive)
            return;
        Alive = false;
        Refresh();
        routines.StopAll();
        Guard(OnDestroy, nameof(OnDestroy));
        Object.Forget(this);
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
        Guard(OnWake, nameof(OnWake));
        Refresh();
    }

    /// <summary>Brings <see cref="Running"/> in line with the object and the switch.</summary>
    internal void Refresh()
    {
        bool should = Alive && enabled && Object.ActiveInScene;
        if (should == Running)
            return;
        Running = should;
        if (should)
            Guard(OnEnabled, nameof(OnEnabled));
        else
            Guard(OnDisabled, nameof(OnDisabled));
    }

    internal void StartOnce()
    {
        if (started || !Running)
            return;
        started = true;
        Guard(OnStart, nameof(OnStart));
    }

    internal void Frame()
    {
        if (!Running || !started)
            return;
        try
        {
            OnFrame();
        }
        catch (Exception e)
        {
            Report(e, nameof(OnFrame));
        }
    }

    internal void StepRoutines()
    {
        if (Object.ActiveInScene && routines.Count > 0)
            routines.Step();
    }

    internal void LateFrame()
    {
        if (!Running || !started)
            return;
        try
        {
            OnLateFrame();
        }
        catch (Exception e)
        {
            Report(e, nameof(OnLateFrame));
        }
    }

    void Guard(Action call, string name)
    {
        try
        {
            call();
        }
        catch (Exception e)
        {
            Report(e, name);
        }
    }

    void Report(Exception e, string name) => Log.Error($"{GetType().Name}.{name} on \"{Object.Name}\"", e);
}
