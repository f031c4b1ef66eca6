/*
 * Tests how cooldowns run down, end, pause and react to listeners that change them. Start prepares
 * the headless game, collects the data of each CdOverMessage and returns a new CdManager. Frame
 * then moves the time on and updates that manager, so nothing advances between two calls of it. A
 * cooldown is identified by its ID together with its type.
 */
using Engine;

namespace Game.Tests;

public sealed class CdManagerTests
{
    [Fact]
    public void FinishedCooldown_RaisesAnEvent() => FreshClient.Run(static () =>
    {
        var cooldowns = Start(out var finished);
        cooldowns.SetCd(7, remainTime: 3, type: 0);
        cooldowns.SetCd(7, remainTime: 1, type: 2);
        cooldowns.SetCd(8, remainTime: -1, type: 0); // Never ends.
        Clock.Scale = 0; // Cooldowns advance even if the game's time stands still.
        // Two seconds end the cooldown of type 2, which had 1 s, and leave 3 - 2 = 1 s of type 0
        // with the same ID.
        Frame(cooldowns, 2);
        Assert.Equal(["7"], finished);
        Assert.Equal((1, 0, -1), (cooldowns.GetRemainCd(7, type: 0), cooldowns.GetRemainCd(7, type: 2), cooldowns.GetRemainCd(8, type: 0)));
        cooldowns.SetCd(7, remainTime: 3, type: 0);
        Frame(cooldowns, 2);
        Assert.Single(finished);
        Frame(cooldowns, 1);
        Assert.Equal(["7", "7"], finished);
        cooldowns.Reset();
        Assert.Equal(0, cooldowns.GetRemainCd(8, type: 0));
    });

    [Fact]
    public void PausedCooldown_DoesNotAdvance() => FreshClient.Run(static () =>
    {
        var cooldowns = Start(out var finished);
        cooldowns.SetCd(7, remainTime: 1, type: 0);
        cooldowns.Pause(true);
        // The paused frames add up to 2 s, twice the cooldown's length. Afterwards 0.9 s must
        // still leave 0.1 s, which the last frame of 0.2 s uses up.
        for (int i = 0; i < 20; i++)
            Frame(cooldowns, 0.1);
        cooldowns.Pause(false);
        Frame(cooldowns, 0.9);
        Assert.Empty(finished);
        Frame(cooldowns, 0.2);
        Assert.Equal(["7"], finished);
    });

    [Fact]
    public void CooldownListener_CanAddAndResetCooldowns() => FreshClient.Run(static () =>
    {
        var cooldowns = Start(out var finished);
        GameApp.Instance.AddEventOnce(GameMessage.CdOverMessage, _ => cooldowns.SetCd(9, remainTime: 1, type: 0));
        cooldowns.SetCd(1, remainTime: 1, type: 0);
        cooldowns.SetCd(2, remainTime: 1, type: 0);
        Frame(cooldowns, 1);
        Assert.Equal(["1", "2"], finished);
        Assert.Equal(1, cooldowns.GetRemainCd(9, type: 0));

        // Cooldown 9 ends first, and its listener removes cooldown 3.
        GameApp.Instance.AddEventOnce(GameMessage.CdOverMessage, _ => cooldowns.Reset());
        cooldowns.SetCd(3, remainTime: 1, type: 0);
        Frame(cooldowns, 1);
        Frame(cooldowns, 1);
        Assert.Equal(["1", "2", "9"], finished);

        // The listener restarts the very cooldown that is just ending, and the new one must not be
        // removed along with the old one.
        GameApp.Instance.AddEventOnce(GameMessage.CdOverMessage, _ => cooldowns.SetCd(4, remainTime: 1, type: 0));
        cooldowns.SetCd(4, remainTime: 1, type: 0);
        Frame(cooldowns, 1);
        Assert.Equal(1, cooldowns.GetRemainCd(4, type: 0));
    });

    static CdManager Start(out List<string> finished)
    {
        Headless.Start();
        // A lambda can't capture an out parameter, so the listener fills the same list through a
        // local variable.
        var received = finished = [];
        GameApp.Instance.AddEventListener(GameMessage.CdOverMessage, e => received.Add(e.Data!.ToString()!));
        return new CdManager();
    }

    static void Frame(CdManager cooldowns, double seconds)
    {
        Headless.Time.Advance(seconds);
        Clock.NextFrame();
        cooldowns.Update();
    }
}
