namespace Servers;

/// <summary>Puts the attachments that players have taken out of their letters into their bags, as soon as there is space.</summary>
sealed class MailAttachments(Room room, Inventory inventory) : RoomSystem
{
    /// <summary>A text id in the client's tables.</summary>
    const int BagIsFull = 85005;

    readonly IntervalTimer timer = new(interval: 0.5);

    /// <summary>Players who know that their bag is full.</summary>
    readonly HashSet<Player> warned = [];

    public override void Leave(Player player) => warned.Remove(player);

    public override void Tick(double seconds)
    {
        if (!timer.IsDue(seconds))
            return;
        room.ForEach(room.Players, player =>
        {
            var waiting = WaitingFor(player.Role);
            waiting.RemoveAll(item => inventory.Give(player, item) > 0 && item.Count == 0);
            if (waiting.Count == 0)
                warned.Remove(player);
            else if (warned.Add(player))
                player.ShowMessage(BagIsFull);
        });
    }

    /// <summary>The attachments that wait until the character is in a room and has space for them.</summary>
    public static List<Stack> WaitingFor(RoleRecord role) => role.Part<AttachmentRecord>("letters").Waiting;

    sealed class AttachmentRecord
    {
        public List<Stack> Waiting { get; init; } = [];
    }
}
