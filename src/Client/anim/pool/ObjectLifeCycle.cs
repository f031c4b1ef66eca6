using Engine;

namespace Game;

/// <summary>Base of whole files and textures that are kept for some time after their last use.</summary>
public abstract class ObjectLifeCycle
{
    float updateLife;

    /// <summary>What it is cached as.</summary>
    public string? name { get; internal set; }

    /// <summary>Its link in the lists of its cache.</summary>
    internal object? Link { get; set; }

    /// <summary>Called before it holds something else.</summary>
    public virtual void Reset() { }

    /// <summary>Called when its cache drops it.</summary>
    public virtual void Destroy() { }

    /// <summary>Marks it as used now.</summary>
    public void UpdateLife() => updateLife = (float)Clock.GameTime;

    /// <summary>Seconds of game time at its last use; 0 before the first one.</summary>
    public float GetUpdateLife() => updateLife;
}
