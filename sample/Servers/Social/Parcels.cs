using Tovrin;

namespace Servers;

/// <summary>Puts what players have taken out of their letters into their bags, and sends back what they don't want.</summary>
sealed class Parcels(Room room, Belongings belongings, Post post) : Subject
{
    /// <summary>A text of the client's table.</summary>
    const int Full = 85005;

    readonly Beat round = new(0.5);

    public override void Live(double seconds)
    {
        if (!round.Comes(seconds))
            return;
        room.Each(room.Players, player =>
        {
            var opened = player.Role.Part<Opened>("letters");
            bool isFull = opened.Waiting.Count > 0;
            room.Each(room.Realm.Letters.Parcels(player.Role.Card.RoleId), parcel => TakeOver(player, opened, parcel));
            opened.Waiting.RemoveAll(thing => belongings.Give(player, thing) > 0 && thing.Count == 0);
            if (!isFull && opened.Waiting.Count > 0)
                player.Send(ServerMessageID.ServerToastNtf, new Server_Toast_Ntf { ToastId = Full });
        });
    }

    /// <summary>
    /// The things and the letter's number are kept in one file, and only by the next round the letter says that it is empty: whatever
    /// happens in between, nobody has it twice, or never.
    /// </summary>
    void TakeOver(Player player, Opened opened, (ulong Letter, Stack[] Things, ulong Back) parcel)
    {
        player.Save(); // His last room may have taken them over, and couldn't write that down.
        if (!opened.Letters.Add(parcel.Letter))
        {
            if (room.Keep())
                room.Realm.Letters.HandedOver(player.Role.Card.RoleId, parcel.Letter);
        }
        else if (parcel.Back == 0)
        {
            opened.Waiting.AddRange(parcel.Things);
        }
        else
        {
            post.Send(player, parcel.Back, MailBox.Wrap(parcel.Things));
        }
    }

    sealed class Opened
    {
        public HashSet<ulong> Letters { get; init; } = [];

        /// <summary>What finds no room in the bag comes when there is some.</summary>
        public List<Stack> Waiting { get; init; } = [];
    }
}
