namespace Game;

/// <summary>The animations that were loaded, kept for some time after their last use.</summary>
public interface IJAnimLoader
{
    void UpdateLife();

    void ClearTextureCache();

    void ClearCache();
}
