namespace Game;

/// <summary>Clears the data of the player who logs out.</summary>
public interface ILogout
{
    void OnLogoutClean();
}
