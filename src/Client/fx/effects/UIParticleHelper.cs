/*
 * On waking, subscribes to the particle system on its own object and forwards its stops as a
 * game-wide event carrying that object.
 */
using Engine.Scenes;

namespace Game;

/// <summary>Reports to windows when a particle system has stopped.</summary>
public sealed class UIParticleHelper : Component
{
    protected override void OnWake()
    {
        if (Object.Get<ParticleSystem>() is { } particles)
            particles.Stopped += OnParticlesStopped;
    }

    void OnParticlesStopped(ParticleSystem particles)
    {
        // A stop while bInitialed is false is dropped, not raised later.
        if (GameApp.bInitialed)
            GameEvents.ui_OnUIParticleStopped.Raise(particles.Object);
    }
}
