namespace Game;

/// <summary>Which features the player has unlocked.</summary>
public interface ISystemLockManager
{
    void Initial();

    void Update();

    bool GetUnLockState(int id);
}

/// <summary>Nothing is locked.</summary>
sealed class NoSystemLockManager : ISystemLockManager
{
    public void Initial() { }

    public void Update() { }

    public bool GetUnLockState(int id) => true;
}
