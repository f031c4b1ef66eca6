namespace Game;

/// <summary>Animations that the client plays by itself.</summary>
public interface ILocalAnimatorModule
{
    void Update();
}

/// <summary>No animations.</summary>
sealed class NoLocalAnimatorModule : ILocalAnimatorModule
{
    public void Update() { }
}
