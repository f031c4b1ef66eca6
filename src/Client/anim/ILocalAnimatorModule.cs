namespace Game;

/// <summary>Animations that the client plays by itself.</summary>
public interface ILocalAnimatorModule
{
    void Update();

    /// <summary>Ends those that run.</summary>
    void ClearAll();
}
