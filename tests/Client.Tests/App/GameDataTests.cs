using Clientsave;
using Engine;
using Google.Protobuf;
using Tovrin;

namespace Game.Tests;

public sealed class GameDataTests
{
    [Fact]
    public void TheServersRecordsReplaceAllThatWereHere() => FreshClient.Run(static () =>
    {
        GCore.Instance!.GCoreStart(new GameApp());
        int told = 0;
        GameApp.Instance.AddEventListener(GameMessage.ServerSendSettingData, _ => told++);
        var settings = new SettingData();
        var notice = new Server_Setting_Ntf();
        Add(SettingType.ModuleUnLock, "no Base64");
        Add(SettingType.GameSettingConfig, Text(new GameSettingConfig { AttackMode = 2 }));
        Add(SettingType.SettingInvalid, "");
        var kept = new RedDot();
        kept.RedModels.Add(new RedDotModelInfo());
        Add(SettingType.RedDot, Text(kept));
        Add(SettingType.RedDot, Text(kept));
        settings.OnServer_Setting_Ntf(notice);
        Assert.Equal(1, told);
        Assert.Equal(kept, settings.GetMessage(SettingType.RedDot));
        Assert.NotNull(settings.GetMessage(SettingType.GameSettingConfig));
        Assert.Null(settings.GetMessage(SettingType.ModuleUnLock));
        Assert.Null(settings.GetMessage(SettingType.SettingInvalid));

        settings.OnServer_Setting_Ntf(new Server_Setting_Ntf());
        Assert.Equal(2, told);
        Assert.Null(settings.GetMessage(SettingType.RedDot));

        void Add(SettingType key, string value) => notice.Infos.Add(new SettingInfo { Key = key, Value = value });
        static string Text(IMessage message) => Convert.ToBase64String(message.ToByteArray());
    });

    [Fact]
    public void EachKindOfRecordHasItsClass()
    {
        var settings = new SettingData();
        foreach (var type in Enum.GetValues<SettingType>())
            Assert.Equal(type == SettingType.SettingInvalid ? null : type.ToString(), settings.CreateMsg(type)?.GetType().Name);
    }

    [Fact]
    public void TheGamesSettingsAreKeptOnTheMachineToo() => FreshClient.Run(static () =>
    {
        GCore.Instance!.GCoreStart(new GameApp());
        var data = new GameData();
        Assert.Null(data.GetGameSettingConfig());
        var config = new GameSettingConfig { AttackMode = 3, ShowBuildSlotSwitch = true };
        data.SaveGameSettingConfig(config);
        Assert.Equal(config, new GameData().GetGameSettingConfig());
        Preferences.Set("GameSetting", "no Base64");
        Assert.Null(data.GetGameSettingConfig());
        Assert.Equal(Com_Actions.Repair, data.TryParse("Repair"));
        Assert.Equal(Com_Actions.Invalid, data.TryParse("unknown"));
    });
}
