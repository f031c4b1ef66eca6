/*
 * Declares the calls that report loading, latency, login steps and frame times, with an
 * implementation that discards them. BasePlatform starts with the latter, so reporting code can
 * run without a platform.
 */
namespace Game;

/// <summary>Reports the game's performance, and how far players get while they log in.</summary>
[ForScripts]
public interface IGPMModule : IPlatformModule
{
    void MarkLevelLoad(string levelName);

    void MarkLevelClosed();

    /// <param name="num">In milliseconds.</param>
    void PostNetworkLatency(int num);

    void PostStepEvent(string eventName, uint stepId, string stepName, bool result, int errorCode, string extraJson);

    void PostFrameTimeInSession(float deltaTime);
}

/// <summary>
/// No method returns a value, so a caller can't tell that its report was dropped.
/// </summary>
public sealed class EmptyGPMModule : EmptyModule<EmptyGPMModule>, IGPMModule
{
    public void MarkLevelLoad(string levelName) { }

    public void MarkLevelClosed() { }

    public void PostNetworkLatency(int num) { }

    public void PostStepEvent(string eventName, uint stepId, string stepName, bool result, int errorCode, string extraJson) { }

    public void PostFrameTimeInSession(float deltaTime) { }
}
