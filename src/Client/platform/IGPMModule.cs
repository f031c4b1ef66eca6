namespace Game;

/// <summary>Measures how the game runs, and how far players come on their way into it.</summary>
[ForScripts]
public interface IGPMModule : IPlatformModule
{
    void MarkLevelLoad(string levelName);

    void MarkLevelClosed();

    void PostNetworkLatency(int num);

    void PostStepEvent(string eventName, uint stepId, string stepName, bool result, int errorCode, string extraJson);

    void PostFrameTimeInSession(float deltaTime);
}

/// <summary>Nothing is measured.</summary>
public sealed class EmptyGPMModule : EmptyModule<EmptyGPMModule>, IGPMModule
{
    public void MarkLevelLoad(string levelName) { }

    public void MarkLevelClosed() { }

    public void PostNetworkLatency(int num) { }

    public void PostStepEvent(string eventName, uint stepId, string stepName, bool result, int errorCode, string extraJson) { }

    public void PostFrameTimeInSession(float deltaTime) { }
}
