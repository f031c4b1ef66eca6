namespace Game;

/// <summary>The running cooldowns, each known by its type and an id.</summary>
public interface ICdManager
{
    /// <param name="remainTime">Seconds; -1: it never ends by itself.</param>
    void SetCd(int id, float remainTime, int type);

    /// <summary>Seconds left at the latest frame; 0 when there is none.</summary>
    double GetRemainCd(int id, int type);

    void Update();

    void Pause(bool pause);

    void Reset();
}
