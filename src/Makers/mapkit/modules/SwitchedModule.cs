using Game;

namespace GKMap;

/// <summary>A module that events can switch on and off during a test run. The author's setting is saved.</summary>
public abstract class SwitchedModule : GKMapModuleBase
{
    [ExportClient, ExportServer]
    public bool isActive = true;

    /// <summary>The author's setting. Null until an event switches the module.</summary>
    bool? authorSetting;

    /// <summary>Makes the current state the author's setting.</summary>
    public void Keep() => authorSetting = null;

    internal void Switch(bool on)
    {
        authorSetting ??= isActive;
        isActive = on;
    }

    /// <summary>Swaps the current state and the author's setting. The second call restores both.</summary>
    internal void SwapActive()
    {
        if (authorSetting is { } before)
            (authorSetting, isActive) = (isActive, before);
    }
}
