using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>An item on the ground. It looks like its icon.</summary>
sealed class DroppedItem(DroppedItemRecord record, Room room) : StaticEntity(new Vector2(record.X, record.Z) / 100)
{
    /// <summary>The figure that has an animation for each icon.</summary>
    public const string Icons = "goods";

    public DroppedItemRecord Record => record;

    /// <summary>Whether only the owner can take it.</summary>
    public bool IsReserved => record.KeptUntil > room.UnixTime;

    protected override string Figure => Icons;

    public override IReadOnlyList<Com_Actions> Actions { get; } = [Com_Actions.Pickup];

    /// <summary>Guests can only take their own items.</summary>
    public override IReadOnlyList<Com_Actions> ActionsFor(Player player) =>
        record.By == player.RoleId ? Actions
            : IsReserved ? []
            : base.ActionsFor(player);

    protected override void Describe(Common_Creature creature) =>
        (creature.Prefab, creature.Name, creature.Animname) = (record.What.Kind, record.What.Text, record.What.ItemKind.Icon);
}

/// <summary>An item on the ground in a room's record. Positions are in hundredths of a unit.</summary>
/// <param name="IsNew">Whether no player has had it yet.</param>
/// <param name="By">The character who dropped it or had no room for it; 0 if there is none.</param>
sealed record DroppedItemRecord(Stack What, int X, int Z, bool IsNew = false, ulong By = 0)
{
    /// <summary>Until then, only the owner can take it; see <see cref="Room.UnixTime"/>.</summary>
    public double KeptUntil { get; init; }

    public bool BelongsToGuest(ulong roomOwner) => By != 0 && By != roomOwner;

    public static DroppedItemRecord At(Vector2 position, Stack stack, bool isNew, ulong by) =>
        new(stack, (int)MathF.Round(position.X * 100), (int)MathF.Round(position.Y * 100), isNew, by);
}
