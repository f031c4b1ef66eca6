/*
 * Keeps one pooled CdStruct per pair of id and type, and derives the time left from a stored end
 * time. Update first refreshes all entries and raises the events, then removes those that have
 * expired, so the list doesn't shrink under the first loop unless a listener calls Reset.
 * GetRemainCd returns the value of the last Update or SetCd, not a fresh one.
 */
using Engine;

namespace Game;

/// <summary>Tracks cooldowns in real time, and raises an event at the end of each.</summary>
[ForScripts]
public sealed class CdManager : BaseManager, ILogout
{
    const float Endless = -1;

    readonly List<CdStruct> cdData = [];
    readonly List<CdStruct> deleteCdLst = [];
    bool isPaused;

    static float Now => (float)Clock.RealTime;

    /// <param name="remainTime">In seconds; -1 for a cooldown that never ends.</param>
    public void SetCd(int id, float remainTime, int type)
    {
        var cd = Find(id, type);
        if (cd == null)
        {
            cd = ObjectPool<CdStruct>.New();
            (cd.ID, cd.CD_Type) = (id, type);
            cdData.Add(cd);
        }
        cd.RemainTime = remainTime;
        cd.EndTime = Now + remainTime;
    }

    public double GetRemainCd(int id, int type) => Find(id, type)?.RemainTime ?? 0;

    public void Update()
    {
        // Listeners may add cooldowns or call Reset.
        int count = cdData.Count;
        // The fixed count leaves cooldowns added by listeners for the next update; the second
        // condition ends the loop if Reset has emptied the list.
        for (int i = 0; i < count && i < cdData.Count; i++)
            UpdateRemainTime(cdData[i]);
        foreach (var expired in deleteCdLst)
        {
            if (expired.RemainTime != 0)
                continue; // A listener has started it again.
            cdData.Remove(expired);
            ObjectPool<CdStruct>.Delete(expired);
        }
        deleteCdLst.Clear();
    }

    public void Pause(bool pause) => isPaused = pause;

    public void Reset()
    {
        isPaused = false;
        // Without this, a Reset from a listener would let Update return the same objects to the
        // pool again.
        deleteCdLst.Clear();
        foreach (var cd in cdData)
            ObjectPool<CdStruct>.Delete(cd);
        cdData.Clear();
    }

    public void OnLogoutClean() => Reset();

    void UpdateRemainTime(CdStruct cd)
    {
        if (cd.RemainTime == Endless)
            return;
        // Moving the end along with the clock freezes the time left: with end 100 at time 90, a
        // frame of 0.5 gives 100.5 - 90.5 = 10.
        if (isPaused)
            cd.EndTime += Clock.FrameTime;
        cd.RemainTime = cd.EndTime - Now;
        if (cd.RemainTime > 0)
            return;
        cd.RemainTime = 0;
        // Queued before the event, so that a listener's SetCd can set RemainTime again and Update
        // then keeps the entry.
        deleteCdLst.Add(cd);
        GameEvents.CdOverMessage.Raise(cd.ID);
    }

    CdStruct? Find(int id, int type)
    {
        foreach (var cd in cdData)
        {
            if (cd.CD_Type == type && cd.ID == id)
                return cd;
        }
        return null;
    }
}
