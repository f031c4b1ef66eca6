using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>What lies on the ground until somebody picks it up: a sack, whatever is in it.</summary>
sealed class DroppedItem(DroppedItemRecord record, Room room) : StaticEntity(new Vector2(record.X, record.Z) / 100)
{
    public const string Sprite = "sack";

    public DroppedItemRecord Record => record;

    protected override string Figure => "things";

    public override IReadOnlyList<Com_Actions> Actions { get; } = [Com_Actions.Pickup];

    /// <summary>Guests can take back what is theirs. What is kept for somebody isn't so for longer when the clock is put back.</summary>
    public override IReadOnlyList<Com_Actions> ActionsFor(Player player) =>
        record.By == player.Role.Card.RoleId ? Actions
            : record.KeptUntil - room.UnixTime is > 0 and <= Inventory.TimeToMakeRoom ? []
            : base.ActionsFor(player);

    protected override void Describe(Common_Creature creature) =>
        (creature.Prefab, creature.Name, creature.Animname) = (record.What.Kind, record.What.Text, Sprite);
}

/// <summary>As the room keeps it. Places are in hundredths of a step.</summary>
/// <param name="IsNew">Nobody has had it yet.</param>
/// <param name="By">The role that has put it down, or had no room for it; 0: none has.</param>
sealed record DroppedItemRecord(Stack What, int X, int Z, bool IsNew = false, ulong By = 0)
{
    /// <summary>Nobody else may take it before, as <see cref="Room.UnixTime"/>.</summary>
    public double KeptUntil { get; init; }

    /// <summary>When it was put there, as <see cref="Room.UnixTime"/>; 0: long ago.</summary>
    public double Since { get; init; }

    /// <param name="owner">Of the room.</param>
    public bool BelongsToGuest(ulong owner) => By != 0 && By != owner;

    public static DroppedItemRecord At(Vector2 place, Stack what, bool isNew, ulong by) =>
        new(what, (int)MathF.Round(place.X * 100), (int)MathF.Round(place.Y * 100), isNew, by);
}
