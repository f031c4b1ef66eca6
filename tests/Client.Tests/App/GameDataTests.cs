/*
 * Checks how settings from the server and settings saved on the computer become protobuf messages.
 * SettingData takes a notice whose entries hold Base64 text, keeps one message per SettingType and
 * raises an event. GameData saves the game settings under a key in Preferences and reads them
 * back. Tests that need the running game call GCoreStart before they create their data, inside
 * FreshClient.Run.
 */
using Clientsave;
using Engine;
using Google.Protobuf;
using Tovrin;

namespace Game.Tests;

public sealed class GameDataTests
{
    [Fact]
    public void SettingsFromTheServer_ReplaceAllEarlierOnes() => FreshClient.Run(static () =>
    {
        GCore.Instance!.GCoreStart(new GameApp());
        int notifications = 0;
        GameApp.Instance.AddEventListener(GameMessage.ServerSendSettingData, _ => notifications++);
        var settings = new SettingData();
        var notice = new Server_Setting_Ntf();
        // An entry that can't be read leaves its type without a message, and the entries after it
        // are still stored.
        Add(SettingType.ModuleUnLock, "no Base64");
        Add(SettingType.GameSettingConfig, Text(new GameSettingConfig { AttackMode = 2 }));
        Add(SettingType.SettingInvalid, "");
        var redDot = new RedDot();
        redDot.RedModels.Add(new RedDotModelInfo());
        Add(SettingType.RedDot, Text(redDot));
        Add(SettingType.RedDot, Text(redDot)); // Replaces the first one. Their lists aren't merged.
        settings.OnServer_Setting_Ntf(notice);
        Assert.Equal(1, notifications);
        Assert.Equal(redDot, settings.GetMessage(SettingType.RedDot));
        Assert.NotNull(settings.GetMessage(SettingType.GameSettingConfig));
        Assert.Null(settings.GetMessage(SettingType.ModuleUnLock));
        Assert.Null(settings.GetMessage(SettingType.SettingInvalid));

        // An empty notice also counts as a full replacement: the stored RedDot disappears, and
        // listeners are notified a second time.
        settings.OnServer_Setting_Ntf(new Server_Setting_Ntf());
        Assert.Equal(2, notifications);
        Assert.Null(settings.GetMessage(SettingType.RedDot));

        void Add(SettingType key, string value) => notice.Infos.Add(new SettingInfo { Key = key, Value = value });
        static string Text(IMessage message) => Convert.ToBase64String(message.ToByteArray());
    });

    [Fact]
    public void EachSettingType_HasItsMessageClass()
    {
        var settings = new SettingData();
        // Goes through the whole enum, so a new SettingType fails here until CreateMsg returns a
        // class with the same name.
        foreach (var type in Enum.GetValues<SettingType>())
            Assert.Equal(type == SettingType.SettingInvalid ? null : type.ToString(), settings.CreateMsg(type)?.GetType().Name);
    }

    [Fact]
    public void GameSettings_AreAlsoSavedOnTheComputer() => FreshClient.Run(static () =>
    {
        GCore.Instance!.GCoreStart(new GameApp());
        var data = new GameData();
        Assert.Null(data.GetGameSettingConfig());
        var config = new GameSettingConfig { AttackMode = 3, ShowBuildSlotSwitch = true };
        data.SaveGameSettingConfig(config);
        // A new GameData has no message in memory, so an equal result must come from the saved
        // copy.
        Assert.Equal(config, new GameData().GetGameSettingConfig());
        Preferences.Set("GameSetting", "no Base64");
        Assert.Null(new GameData().GetGameSettingConfig());
    });

    [Fact]
    public void ActionName_IsParsed() => FreshClient.Run(static () =>
    {
        GCore.Instance!.GCoreStart(new GameApp());
        var data = new GameData();
        Assert.Equal(Com_Actions.Repair, data.TryParse("Repair"));
        Assert.Equal(Com_Actions.Invalid, data.TryParse("unknown"));
    });
}
