using Engine.Text;

namespace Game;

/// <summary>A font that windows name, and the system's fonts that may stand behind that name, the best one first.</summary>
sealed record GameFont(string Name, params string[] Families)
{
    public void Use()
    {
        Fonts.RegisterSystemFont(Name, Families);
        Fonts.Default = Name;
    }

    public void PutAway() => Fonts.Unregister(Name);
}
