namespace Engine.Audio;

/// <summary>The output of the mixed sound.</summary>
public interface ISoundDevice : IDisposable
{
    /// <summary>Starts to take samples from the mixer.</summary>
    void Start(Mixer mixer);

    /// <summary>Called once per frame on the main thread.</summary>
    void Update();
}
