namespace Game;

/// <summary>Measures the frame rate.</summary>
sealed class FrameRateWatch
{
    const double SecondsPerEstimate = 5;
    const float MaxFrameTime = 0.5f;
    const int SlowFrameRate = 17;

    int frames;
    double seconds;

    public int Estimate { get; private set; } = 30;

    /// <summary>Counts a frame. Returns true if this completes a new estimate, and the game runs slowly.</summary>
    public bool Count(float frameTime)
    {
        // Longer frames are caused by loading or by a suspended program.
        if (frameTime > MaxFrameTime)
            return false;
        frames++;
        seconds += frameTime;
        if (seconds <= SecondsPerEstimate)
            return false;
        Estimate = (int)(frames / seconds);
        (frames, seconds) = (0, 0);
        return Estimate <= SlowFrameRate;
    }
}
