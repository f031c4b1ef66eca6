namespace Engine.Audio;

/// <summary>A group of sounds with a common volume, which the player can change.</summary>
public sealed class VolumeGroup(string path)
{
    float volume = 1;

    public string Path { get; } = path;

    public float Volume
    {
        get => volume;
        set => volume = float.IsNaN(value) ? 0 : Math.Clamp(value, 0, 1);
    }
}
