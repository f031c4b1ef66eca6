using Tovrin;

namespace Game;

/// <summary>Scripts take over the vines of a home by replacing these.</summary>
[ForScripts]
public sealed class HomeCirrusManager : Singleton<HomeCirrusManager>
{
    /// <summary>The home's map has a vine there.</summary>
    public void CirrusAppear(Common_Creature vine) { }

    public void CirrusDisappear() { }
}
