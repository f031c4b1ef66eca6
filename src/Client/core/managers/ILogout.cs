namespace Game;

/// <summary>Forgets what belongs to the player who is logged in.</summary>
public interface ILogout
{
    void OnLogoutClean();
}
