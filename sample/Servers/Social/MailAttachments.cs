using Tovrin;

namespace Servers;

/// <summary>Puts the attachments that players take into their bags, and sends back those that they don't want.</summary>
sealed class MailAttachments(Room room, Inventory inventory, MailDelivery mail) : RoomSystem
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
            var record = player.Role.Part<AttachmentRecord>("letters");
            bool isFull = record.Waiting.Count > 0;
            room.ForEach(room.Realm.Mail.PendingAttachments(player.Role.Card.RoleId), parcel => TakeOver(player, record, parcel));
            record.Waiting.RemoveAll(item => inventory.Give(player, item) > 0 && item.Count == 0);
            if (!isFull && record.Waiting.Count > 0)
                player.Send(ServerMessageID.ServerToastNtf, new Server_Toast_Ntf { ToastId = BagIsFull });
        });
    }

    /// <summary>
    /// First the attachments and the letter's id are saved in the player's record, and only then is the letter marked as empty. A crash in
    /// between neither duplicates nor loses anything.
    /// </summary>
    void TakeOver(Player player, AttachmentRecord record, (ulong Letter, Stack[] Things, ulong Back) parcel)
    {
        player.Save(); // The previous room may have taken them over without being able to save that.
        if (!record.Letters.Add(parcel.Letter))
        {
            if (room.SaveNow())
                room.Realm.Mail.ConfirmAttachments(player.Role.Card.RoleId, parcel.Letter);
        }
        else if (parcel.Back == 0)
        {
            record.Waiting.AddRange(parcel.Things);
        }
        else
        {
            mail.Send(player, parcel.Back, MailBox.CreateLetter(parcel.Things));
        }
    }

    sealed class AttachmentRecord
    {
        public HashSet<ulong> Letters { get; init; } = [];

        /// <summary>Attachments that wait for free space in the bag.</summary>
        public List<Stack> Waiting { get; init; } = [];
    }
}
