namespace PallixResource;

/// <summary>Short numbers for the loops that the server begins and ends.</summary>
public sealed partial class RessoundkeystringListImp
{
    public string? GetSound(int id) => Find(id)?.Sound;
}
