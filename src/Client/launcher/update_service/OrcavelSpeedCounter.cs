namespace Game;

/// <summary>Estimates how fast something is downloaded: each second counts less the longer it is ago.</summary>
[NotReplaceable]
public sealed class OrcavelSpeedCounter
{
    const int MostSamples = 5;

    readonly Queue<uint> samples = [];
    uint currentSize;
    uint lastCurrentSize;
    float timer = 1;
    bool doTimer;

    public void StartSpeedCounter() => Restart(true);

    public void StopSpeedCounter() => Restart(false);

    /// <param name="size">Bytes that are here.</param>
    public void SetSize(uint size) => currentSize = size;

    /// <param name="seconds">Since the last call.</param>
    public void SpeedCounter(float seconds)
    {
        if (!doTimer || (timer -= seconds) > 0)
            return;
        timer = 1;
        if (samples.Count == MostSamples)
            samples.Dequeue();
        samples.Enqueue(unchecked(currentSize - lastCurrentSize));
        lastCurrentSize = currentSize;
    }

    /// <summary>Bytes a second.</summary>
    public uint GetSpeed()
    {
        ulong sum = 0;
        uint weights = 0;
        uint age = 0;
        foreach (uint sample in samples)
        {
            uint weight = ++age * age;
            weights += weight;
            sum += (ulong)weight * sample;
        }
        return weights == 0 ? 0 : (uint)(sum / weights);
    }

    void Restart(bool running)
    {
        doTimer = running;
        samples.Clear();

        // Whatever comes next is counted from its own beginning.
        currentSize = lastCurrentSize = 0;
    }
}
