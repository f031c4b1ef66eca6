using System.Numerics;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>An item for sale.</summary>
sealed class ShopItem(ShopItemRecord record) : StaticEntity(new Vector2(record.X, record.Z) / 100)
{
    public ShopItemRecord Record => record;

    public int Price => ShopRules.Instance.Wares[record.Good];

    public override IReadOnlyList<Com_Actions> Actions { get; } = [Com_Actions.Buy];

    protected override string Figure => DroppedItem.Icons;

    protected override void Describe(Common_Creature creature)
    {
        (creature.Prefab, creature.Name, creature.Animname) = (record.Good, "goods." + record.Good, ItemKind.Of(record.Good).Icon);
        creature.Prop.PropertyInt.Add(CharacterAppearance.Value(Property.PropRlshopPrice, Price));
    }
}

/// <summary>Positions are in hundredths of a unit.</summary>
/// <param name="Good">The name of the item for sale.</param>
sealed record ShopItemRecord(string Good, int X, int Z);
