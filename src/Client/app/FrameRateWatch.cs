namespace Game;

/// <summary>Estimates how many frames a second the player sees.</summary>
sealed class FrameRateWatch
{
    const double WindowSeconds = 5;
    const float LongestFrame = 0.5f;
    const int Slow = 17;

    int frames;
    double seconds;

    public int Estimate { get; private set; } = 30;

    /// <summary>True when a new estimate says that the game runs slowly.</summary>
    public bool Count(float frameTime)
    {
        // A frame that long is a load or a stopped program.
        if (frameTime > LongestFrame)
            return false;
        frames++;
        seconds += frameTime;
        if (seconds <= WindowSeconds)
            return false;
        Estimate = (int)(frames / seconds);
        (frames, seconds) = (0, 0);
        return Estimate <= Slow;
    }
}
