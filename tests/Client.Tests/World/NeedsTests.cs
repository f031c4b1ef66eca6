/*
 * Checks how hunger, warmth, the moon and food act on a player as time passes, with a server that
 * runs a prepared world. Each test describes the player's body or belongings, and sometimes the
 * time, as pieces of JSON for PopulatedValley, and then enters. After that it waits for an effect,
 * with server frames running in the meantime. Body looks up the player's properties at each use,
 * so it works only once the player is there.
 */
using System.Numerics;
using Tovrin;

namespace Game.Tests;

public sealed class NeedsTests
{
    /// <summary>The camp's fire would warm and heal the player.</summary>
    static readonly Vector2 awayFromTheCamp = new(-7, 7);

    static PropData Body => GameApp.Instance.UnitManager.Self!.Data!.Prop;

    /// <summary>Players who are away from the keyboard must not starve.</summary>
    [Fact]
    public void HungryPlayer_KeepsSomeHealth() => FreshClient.Run(static () =>
    {
        const int RemainingHealth = 30;
        // Health starts 2 above the limit, so it has to fall before it can stop. With two dollar
        // signs, only double braces insert a value, and the single ones remain part of the JSON.
        using var valley = new PopulatedValley(awayFromTheCamp, $$""" "body": { "health": {{RemainingHealth + 2}}, "hunger": 0 } """);
        valley.Player.Enter();
        PassTimeUntil(() => Body[ValueType.PropHealthCurrent] == RemainingHealth);
        // Reaching the limit doesn't show that health stops there, so hunger gets another 60
        // frames to act.
        for (int i = 0; i < 60; i++)
            Headless.FrameWithServer(0.5);
        Assert.Equal(RemainingHealth, Body[ValueType.PropHealthCurrent]);
    });

    [Fact]
    public void Campfire_WarmsAnywhere() => FreshClient.Run(static () =>
    {
        const int Pleasant = 30;
        using var valley = new PopulatedValley(
            awayFromTheCamp,
            """ "belongings": { "bag": [{ "kind": "log", "place": 1, "count": 2 }, { "kind": "stone", "place": 2, "count": 4 }] } """,
            """{ "days": 470 }"""); // shortly before dusk, when it gets colder
        // Null until the server reports a temperature. Comparing null with a number gives false,
        // so neither wait below can end before the first report.
        int? temperature = null;
        GNetManager.Instance.AddNetMsgReceiver(
            (uint)ServerMessageID.ServerTemperatureNtf, e => temperature = ((Server_Temperature_Ntf)e.Data!).WorldTemperature);
        valley.Player.Enter();
        // It must have become colder first, or the second wait could end without any help from the
        // fire.
        PassTimeUntil(() => temperature < Pleasant);
        // The position is in hundredths of a unit: (-6, 7), one unit from where the player starts.
        // The logs and stones in the bag are the material.
        GameApp.Instance.ConnectManager.SendNetMessage(new Client_Manufacture_Req { RecipeName = "campfire", X = -600, Z = 700 });
        PassTimeUntil(() => temperature >= Pleasant);
    });

    /// <summary>Clients show the land as lit then, so it mustn't frighten players.</summary>
    [Fact]
    public void FullMoon_CalmsPlayersOutside() => FreshClient.Run(static () =>
    {
        const int Before = 100;
        using var valley = new PopulatedValley(
            new Vector2(-40, 40), $$""" "body": { "mind": {{Before}} } """, """{ "days": 12900 }"""); // the 11th night
        valley.Player.Enter();
        // Waits for a change in either direction, so that a loss of sanity ends the wait and fails
        // the last check.
        PassTimeUntil(static () => Body[ValueType.PropSanityCurrent] != Before);
        // Confirms that the chosen time is a night with a full moon, because otherwise the rise
        // could have another cause.
        Assert.True(GameApp.Instance.GameData.CurLevelData.weatherData.CheckIsFullMoonNight());
        Assert.True(Body[ValueType.PropSanityCurrent] > Before);
    });

    [Fact]
    public void Food_StaysWhenItWouldNotHelp() => FreshClient.Run(static () =>
    {
        // The player's health is almost full. Berries also heal a little, and bread calms.
        using var valley = new PopulatedValley(awayFromTheCamp, """
            "body": { "health": 94 }, "belongings": { "bag": [
                { "kind": "berries", "place": 1, "count": 3 }, { "kind": "bread", "place": 2, "count": 3 },
                { "kind": "jerky", "place": 3, "fresh": 0 }] }
            """);
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        valley.Player.Enter();
        Eat("jerky");
        Headless.PassTimeUntil(() => toasts.Contains("That has gone bad."));
        Eat("berries");
        // The second meal must be judged by the health that the first has restored, so the
        // server's answer is awaited before it.
        Headless.PassTimeUntil(static () => Count("berries") == 2);
        Eat("berries");
        Eat("bread");
        // One refusal is for the berries and one for the bread. Refused food stays in the bag, so
        // only the first berries are missing from the counts below.
        Headless.PassTimeUntil(() => toasts.Count(static text => text == "You don't need that right now.") == 2);
        Assert.Equal((2, 3, 1), (Count("berries"), Count("bread"), Count("jerky")));

        static int Count(string item) => GameApp.Instance.GameData.Self.BagData.FindItem(item);

        static void Eat(string food)
        {
            var bag = GameApp.Instance.GameData.Self.BagData.GetInventory(bag_type.Inventorybag);
            // The food has to be in the bag, because Find returns null for an item that isn't
            // there.
            GameApp.Instance.UnitManager.Self!.DoBagAction(bag.ItemLst.Find(item => item.Prefab == food)!, (int)Com_Actions.Eat);
        }
    });

    [Fact]
    public void PlayerHurtByCold_HearsASound() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(awayFromTheCamp, """ "body": { "health": 9, "warmth": -20 } """);
        valley.Player.Enter();
        // The condition is tested after each frame, so the sound is noticed while it is still
        // playing.
        PassTimeUntil(static () => SoundManager.Instance.BPlaying(SoundManager.Instance.m_StageCamera, SoundEvent.HealthDown));
    });

    /// <summary>Lets time pass until the condition is true, and waits for the server's responses.</summary>
    static void PassTimeUntil(Func<bool> condition) => Headless.Until(() =>
    {
        // The frame comes before the test, so at least one passes even if the condition is already
        // true.
        Headless.FrameWithServer(0.5);
        return condition();
    });
}
