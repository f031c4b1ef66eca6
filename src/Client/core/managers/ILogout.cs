namespace Game;

/// <summary>
/// A manager with data about the player. If it is a singleton or a property of <see cref="GameApp"/>, its data is cleared at logout.
/// </summary>
public interface ILogout
{
    void OnLogoutClean();
}
