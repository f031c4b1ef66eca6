using Tovrin;

namespace Servers;

/// <summary>Puts the attachments that players take out of their letters into their bags.</summary>
sealed class MailAttachments(Room room, Inventory inventory) : RoomSystem
{
    /// <summary>A text id in the client's tables.</summary>
    const int BagIsFull = 85005;

    readonly IntervalTimer timer = new(0.5);

    public override void Tick(double seconds)
    {
        if (!timer.IsDue(seconds))
            return;
        room.ForEach(room.Players, player =>
        {
            var waiting = player.Role.Part<AttachmentRecord>("letters").Waiting;
            bool isFull = waiting.Count > 0;
            var taken = room.Realm.Mail.TakeOut(player.RoleId);
            if (taken.Length > 0)
                player.Save();
            waiting.AddRange(taken);
            waiting.RemoveAll(item => inventory.Give(player, item) > 0 && item.Count == 0);
            if (!isFull && waiting.Count > 0)
                player.ShowMessage(BagIsFull);
        });
    }

    sealed class AttachmentRecord
    {
        /// <summary>Attachments that wait for free space in the bag.</summary>
        public List<Stack> Waiting { get; init; } = [];
    }
}
