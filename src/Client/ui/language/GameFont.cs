using Engine.Text;

namespace Game;

/// <summary>A font name that windows use, and the system fonts for it, the best one first.</summary>
sealed record GameFont(string Name, params string[] Families)
{
    public void Use()
    {
        Fonts.RegisterSystemFont(Name, Families);
        Fonts.Default = Name;
    }

    public void Unregister() => Fonts.Unregister(Name);
}
