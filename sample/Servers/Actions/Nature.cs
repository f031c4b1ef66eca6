namespace Servers;

/// <summary>What grows and lies around in a room.</summary>
sealed class Nature(Room room, Lazy<Terrain> land) : Subject
{
    bool grown;

    /// <summary>Until the first player comes, nothing needs to be there.</summary>
    public override IEnumerable<string> Expect()
    {
        Task.Run(() => land.Value);
        return [];
    }

    public override void Enter(Player player)
    {
        if (grown)
            return;
        grown = true;
        foreach (var (picture, place) in land.Value.Workable)
            room.Add(new Growth(picture, place));
    }
}
