namespace Game;

/// <summary>The services around the game, as far as they want to know how it runs.</summary>
public interface IPlatformManager
{
    /// <summary>Reports that the player has come one step further on the way into the game.</summary>
    void PostStepEvent(string eventName, uint stepId, string stepName, bool result, int errorCode, string extraJson);

    void PostFrameTimeInSession(float frameTime);

    void MarkLevel(string name);

    void MarkLevelClosed();

    /// <summary>What network the device is in. Raises "GameNetDisconnect" when it has lost the one it was in.</summary>
    string GetNetType();

    /// <summary>Reports how far away the game server is.</summary>
    void PostNetworkLatency(int milliseconds);

    void Update();
}
