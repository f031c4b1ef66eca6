using Tovrin;

namespace Game;

/// <summary>Scripts replace these methods to manage the vines of a home.</summary>
[ForScripts]
public sealed class HomeCirrusManager : Singleton<HomeCirrusManager>
{
    /// <summary>Called for each vine on the home's map.</summary>
    public void CirrusAppear(Common_Creature vine) { }

    public void CirrusDisappear() { }
}
