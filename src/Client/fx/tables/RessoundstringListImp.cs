namespace PallixResource;

/// <summary>Short numbers for the sounds that the server asks for.</summary>
public sealed partial class RessoundstringListImp
{
    public string? GetSound(int id) => Find(id)?.Sound;
}
