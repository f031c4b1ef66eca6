namespace Engine.Audio;

/// <summary>Where the mixed sound goes.</summary>
public interface ISoundDevice : IDisposable
{
    /// <summary>From now on the device takes from the mixer as much as it needs.</summary>
    void Start(Mixer mixer);

    /// <summary>Each frame, on the main thread.</summary>
    void Update();
}
