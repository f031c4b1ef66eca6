using Game;

namespace GKMap;

/// <summary>Events switch it on and off while makers try the map out. What they have chosen is kept.</summary>
public abstract class SwitchedModule : GKMapModuleBase
{
    [ExportClient, ExportServer]
    public bool isActive = true;

    /// <summary>What makers have chosen, once an event has switched it.</summary>
    bool? chosen;

    internal void Switch(bool on)
    {
        chosen ??= isActive;
        isActive = on;
    }

    /// <summary>Takes back what events have done, until it is called again.</summary>
    internal void SwapChoice()
    {
        if (chosen is { } before)
            (chosen, isActive) = (isActive, before);
    }
}
