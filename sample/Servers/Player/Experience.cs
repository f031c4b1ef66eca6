using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>Players grow with the foes that they face. Each level takes more of that than the one before.</summary>
sealed class Experience : RoomSystem
{
    const int ForSecondLevel = 100;

    public override void Describe(Player player, Common_Creature figure) => figure.Prop.PropertyInt.AddRange(
    [
        Figures.Value(Property.PropNewLevel, player.Role.Card.Level),
        Figures.Value(Property.PropExp, player.Role.Card.LifeExperience),
        Figures.Value(Property.PropExpLimit, LimitOf(player.Role.Card)),
    ]);

    public static void Gain(Player player, int points)
    {
        var card = player.Role.Card;
        int level = card.Level;
        card.LifeExperience += points;
        for (; card.LifeExperience >= LimitOf(card); card.Level++)
            card.LifeExperience -= LimitOf(card);
        player.Send(ServerMessageID.ServerPropChange, Figures.Change(
            player, (Property.PropExp, card.LifeExperience), (Property.PropExpLimit, LimitOf(card))));
        if (card.Level != level)
            player.Broadcast(ServerMessageID.ServerPropChange, Figures.Change(player, (Property.PropNewLevel, card.Level)));
        player.Save();
    }

    static int LimitOf(Role_Base_Info card) => card.Level * ForSecondLevel;
}
