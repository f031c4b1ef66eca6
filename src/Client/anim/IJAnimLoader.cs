namespace Game;

/// <summary>The animations that were loaded, kept for some time after their last use.</summary>
public interface IJAnimLoader
{
    void UpdateLife();

    void ClearTextureCache();

    void ClearCache();
}

/// <summary>Keeps nothing.</summary>
sealed class NoJAnimLoader : Singleton<NoJAnimLoader>, IJAnimLoader
{
    public void UpdateLife() { }

    public void ClearTextureCache() { }

    public void ClearCache() { }
}
