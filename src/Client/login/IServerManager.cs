namespace Game;

/// <summary>The login service: which servers there are, and who the player is.</summary>
public interface IServerManager
{
    /// <summary>Prepares the requests, then goes on with <see cref="GameApp.InitialEnd"/>.</summary>
    void InitServerManager();

    void Update();
}
