/*
 * Clicks the switch "ChangesFoes" twice and checks after each click that the game obeys it and
 * that a reopened window shows it.
 */
namespace Game.Tests;

/// <summary>The settings window.</summary>
public sealed class SettingTests
{
    [Fact]
    public void Switch_TakesEffectAndIsSaved() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // The switch starts off, so the first click turns it on and the second off again.
        foreach (bool isOn in new[] { true, false })
        {
            LuaInstance.luaEnv.Run("uiMgr:OpenWindow('SettingWnd'):Child('switches.ChangesFoes'):FireClick()");
            Assert.Equal(!isOn, GameApp.Instance.InteractionManager.IsLockModel);

            // A new window reads the saved choice.
            LuaInstance.luaEnv.Run("uiMgr:CloseWindow('SettingWnd', true)");
            Assert.Equal(isOn, LuaInstance.luaEnv.Run("return uiMgr:OpenWindow('SettingWnd'):Child('switches.ChangesFoes').Selected")[0]);
        }
    });
}
