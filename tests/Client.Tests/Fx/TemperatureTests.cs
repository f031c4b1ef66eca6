using Tovrin;

namespace Game.Tests;

public sealed class TemperatureTests
{
    /// <summary>
    /// Temperatures are in hundredths of a degree, limits in degrees. Players feel cold up to 5 degrees, and hot above 65. If the server
    /// has sent a limit, they feel hot above that limit minus 5. A temperature of exactly 0 changes neither state, so the player stays
    /// cold.
    /// </summary>
    [Fact]
    public void HeatAndCold_AreShownToThePlayer() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var player = UnitStage.Units.Self!.Data!.Prop;
        var (hot, cold) = (false, false);
        GameEvents.FUIMsg_OnHotStateChange.Add(state => hot = state);
        GameEvents.FUIMsg_OnColdStateChange.Add(state => cold = state);
        foreach (var (temperature, limit, isHot, isCold) in new[]
        {
            (6600, 0, true, false), (6500, 0, false, false), (3600, 40, true, false), (3500, 40, false, false),
            (501, 0, false, false), (500, 0, false, true), (-250, 0, false, true), (0, 0, false, true), (7000, 0, true, false),
        })
        {
            player[ValueType.PropOverHeattemp] = limit;
            UnitStage.Receive(ServerMessageID.ServerTemperatureNtf,
                new Server_Temperature_Ntf { PlayerTemperature = temperature, WorldTemperature = temperature });
            Assert.Equal((temperature, isHot, isCold), (temperature, hot, cold));
            Assert.Equal(isHot || isCold, GameApp.Instance.LevelManager!.CameraCtrl!.CameraEffect!.KeepHurtEffect);
            Assert.Equal((temperature / 100, temperature), (player[ValueType.PropTemperature], GameApp.Instance.GameData.CurLevelData.temperature));
        }

        // The server repeats the temperature regularly. That must not restart the red edge.
        foreach (int temperature in new[] { 7000, -250 })
        {
            Assert.Equal(ShowEdge(temperature), ShowEdge(temperature));
        }
        Assert.Empty(Headless.Errors);

        static EffectBase ShowEdge(int temperature)
        {
            UnitStage.Receive(ServerMessageID.ServerTemperatureNtf, new Server_Temperature_Ntf { PlayerTemperature = temperature });
            return GameApp.Instance.EffectManager.EffectLst.Single(static effect => effect.currentResPath.Contains("1088") && !effect.DelayRemove);
        }
    });
}
