using Engine;

namespace Game;

/// <summary>The base of files and textures that stay cached for some time after their last use.</summary>
public abstract class ObjectLifeCycle
{
    float updateLife;

    /// <summary>The name in the cache.</summary>
    public string? name { get; internal set; }

    /// <summary>The node in the cache's lists.</summary>
    internal object? Link { get; set; }

    /// <summary>Called before the object is reused.</summary>
    public virtual void Reset() { }

    /// <summary>Called when the cache removes the object.</summary>
    public virtual void Destroy() { }

    /// <summary>Marks the object as used now.</summary>
    public void UpdateLife() => updateLife = (float)Clock.GameTime;

    /// <summary>The game time of its last use in seconds; 0 if it was never used.</summary>
    public float GetUpdateLife() => updateLife;
}
