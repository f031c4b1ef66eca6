namespace Game;

/// <summary>Estimates the download speed. Recent seconds have a greater weight.</summary>
[NotReplaceable]
public sealed class OrcavelSpeedCounter
{
    const int MaxSamples = 5;

    readonly Queue<uint> samples = [];
    uint currentSize;
    uint lastCurrentSize;
    float timer = 1;
    bool doTimer;

    public void StartSpeedCounter() => Restart(true);

    public void StopSpeedCounter() => Restart(false);

    /// <param name="size">The number of received bytes.</param>
    public void SetSize(uint size) => currentSize = size;

    /// <param name="seconds">The time since the last call.</param>
    public void SpeedCounter(float seconds)
    {
        if (!doTimer || (timer -= seconds) > 0)
            return;
        timer = 1;
        if (samples.Count == MaxSamples)
            samples.Dequeue();
        samples.Enqueue(unchecked(currentSize - lastCurrentSize));
        lastCurrentSize = currentSize;
    }

    /// <summary>In bytes per second.</summary>
    public uint GetSpeed()
    {
        ulong sum = 0;
        uint weights = 0;
        uint position = 0;
        foreach (uint sample in samples)
        {
            uint weight = ++position * position;
            weights += weight;
            sum += (ulong)weight * sample;
        }
        return weights == 0 ? 0 : (uint)(sum / weights);
    }

    void Restart(bool running)
    {
        doTimer = running;
        samples.Clear();

        // The next download starts at 0 again.
        currentSize = lastCurrentSize = 0;
    }
}
