/*
 * Adds experience to a player's card and turns it into levels. The card holds only the progress
 * within the current level, so Describe and Gain send it together with the limit that follows from
 * the level.
 */
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>Players get experience from fights in dungeons and from quests. Each level takes more than the previous one.</summary>
sealed class Experience : RoomSystem
{
    /// <summary>The experience that it takes to reach the second level.</summary>
    const int ForSecondLevel = 100;

    public override void Describe(Player player, Common_Creature figure) => figure.Prop.PropertyInt.AddRange(
    [
        CharacterAppearance.Value(Property.PropNewLevel, player.Role.Card.Level),
        CharacterAppearance.Value(Property.PropExp, player.Role.Card.LifeExperience),
        CharacterAppearance.Value(Property.PropExpLimit, LimitOf(player.Role.Card)),
    ]);

    public static void Gain(Player player, int points)
    {
        var card = player.Role.Card;
        int level = card.Level;
        card.LifeExperience += points;
        // The limit is subtracted before the level rises, so each round pays for the level just
        // completed. With 350 points at level 1, 100 and then 200 are taken: level 3 with 50 left,
        // below its limit of 300.
        for (; card.LifeExperience >= LimitOf(card); card.Level++)
            card.LifeExperience -= LimitOf(card);
        player.Send(ServerMessageID.ServerPropChange, CharacterAppearance.Change(
            player, (Property.PropExp, card.LifeExperience), (Property.PropExpLimit, LimitOf(card))));
        if (card.Level != level)
        {
            // Maximum health is read after the level has risen.
            player.Broadcast(ServerMessageID.ServerPropChange, CharacterAppearance.Change(
                player, (Property.PropNewLevel, card.Level), (Property.PropHealthMax, Vitals.MaxHealthOf(player))));
        }
        player.Save();
    }

    static int LimitOf(Role_Base_Info card) => card.Level * ForSecondLevel;
}
