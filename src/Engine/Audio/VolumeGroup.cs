namespace Engine.Audio;

/// <summary>Events that the player makes louder and quieter together.</summary>
public sealed class VolumeGroup(string path)
{
    float volume = 1;

    public string Path { get; } = path;

    /// <summary>From 0 to 1.</summary>
    public float Volume
    {
        get => volume;
        set => volume = float.IsNaN(value) ? 0 : Math.Clamp(value, 0, 1);
    }
}
