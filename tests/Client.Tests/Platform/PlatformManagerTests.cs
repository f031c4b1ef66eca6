using Tovrin;

namespace Game.Tests;

public sealed class PlatformManagerTests
{
    [Fact]
    public void PlatformManager_DescribesTheDevice() => FreshClient.Run(static () =>
    {
        Headless.Start();
        var platform = PlatformManager.Instance;
        Assert.Equal(["GC", "GG", "255", "255"], new[] { "GameCenter", "Google", "google", "" }.Select(platform.GetGameAppId));

        // The country's number, by default China's.
        const int China = 156;
        const int Japan = 392;
        const int Unknown = 9999;
        Assert.Equal(China, platform.GetRegCountry());
        platform.Country = "JP";
        Assert.Equal(Japan, platform.GetRegCountry());
        platform.Country = "jp";
        Assert.Equal(Unknown, platform.GetRegCountry());
        platform.RegionCode = 81;
        Assert.Equal(81, platform.GetRegCountry());
        Assert.Equal(platform.GetDeviceId(), platform.GetDeviceId());
        Assert.InRange(platform.GetDeviceBatteryLevel(), -1, 1);
        Assert.Equal("", platform.GetAppShopUrl());

        // The line describes a phone. It is rejected unless it also says whether the phone supports 5G.
        var device = new DeviceInfoData();
        const string Line = "2,x,0.5,4,0.25,Phone,P1,Maker,Cpu,C1,8,2400,6,Gpu,700,64,1080x2400,2.22";
        Assert.False(device.InitialData(Line));
        Assert.True(device.InitialData(Line + ",1,more"));
        Assert.Equal((2, 0, 0.5f, "P1", 700, 2.22f, true),
            (device.level, device.rank, device.grade, device.phoneType, device.gpuFrequency, device.aspectRatio, device.isFiveG));
        Assert.Equal($"{Environment.ProcessorCount}", GDeviceU3DInterface.GetCPUCount());
    });

    [Fact]
    public void LostNetwork_RaisesAnEvent() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());

        // Both "Unknown" and "none" mean that the device is offline, so only the change from 4G to "Unknown" raises the event.
        foreach (string networkType in new[] { "wifi", "wifi", "4G", "Unknown", "none", "2G" })
        {
            LuaInstance.luaEnv.Run($"replace('GDeviceU3DInterface', 'GetAPNType', function() return '{networkType}' end)");
            int eventsBefore = Headless.Events.Count(name => name == GameMessage.GameNetDisconnect);
            Assert.Equal(networkType, PlatformManager.Instance.GetNetType());
            Assert.Equal(networkType == "Unknown" ? 1 : 0, Headless.Events.Count(name => name == GameMessage.GameNetDisconnect) - eventsBefore);
        }
    });

    [Fact]
    public void MissingPlatform_DoesNothing() => FreshClient.Run(static () =>
    {
        Headless.Start();
        foreach (var module in typeof(BasePlatform).GetProperties().Where(property => property.PropertyType.IsInterface))
        {
            object empty = module.GetValue(PlatformManager.Instance.PlatformInst)!;
            Assert.False(((IPlatformModule)empty).IsRealModule());
            foreach (var operation in module.PropertyType.GetMethods().Where(operation => operation.Name != "RequestQuarvInfo"))
            {
                object?[] arguments = [.. operation.GetParameters().Select(parameter =>
                    parameter.ParameterType.IsValueType ? Activator.CreateInstance(parameter.ParameterType) : null)];
                Assert.True(operation.Invoke(empty, arguments) is null or "" or false or List<PlatformNoticeData> { Count: 0 }, operation.Name);
            }
        }
        Assert.Equal([false], LuaInstance.luaEnv.Run("return CS.PlatformManager.Instance.PlatformInst.FriendModule:IsRealModule()"));
        PlatformManager.Instance.RequestQuarvInfo("3", _ => Assert.Fail("There is no directory"));
        Assert.Empty(PlatformManager.Instance.LoadNoticeData(NoticeType.patFaceNotice));
        NoticeManager.Instance.AddLocalFaceNoticeList(gift: 1, picture: "", title: "", subtitle: "", times: 1, priority: 1);
        NoticeManager.Instance.InitFaceNoticeList();
        Assert.Null(NoticeManager.Instance.GetFaceNoticeData());

        var platform = PlatformManager.Instance;
        platform.Login(PlatformChannel.Google, _ => Assert.Fail("Nobody can log in there"));
        Assert.Equal((null, "", ""), (platform.GetLoginInfo(), platform.GetFaceImgUrl(), platform.GetPlatformGameId()));
    });

    [Fact]
    public void AnsweredQuestionnaires_AreSavedByTheLobby() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var library = ScriptedAdapter.Install();
        var player = new LoginDriver();
        player.Call("LogIn('ann', 'secret')");
        player.Await("servers");
        player.CallAndAwait("ChooseServer(1)", "roles");
        var (sentData, responses) = (new List<string>(), Headless.Received<Server_ClientSetting_res>());
        Singleton<NetStreamLogger>.Instance.LogMsgMonitorCB = (_, name, body) =>
        {
            if (name == nameof(Client_ClientSetting))
                sentData.Add(Client_ClientSetting.Parser.ParseFrom(body).Data);
        };
        foreach (string message in new[] { """{"from":"page","questionId":"12"}""", "", "soon", "[]", """{"questionId":40}""" })
            library.SendResult(OZRIMethodID.OZRI_WEBVIEW_JS_CALL, new OZRIWebViewResult { MsgJsonData = message }.ToString());
        Headless.Frame();
        Assert.Equal(["""{"questionnaires":",12"}""", """{"questionnaires":",12,40"}"""], sentData);
        Assert.Equal(2, Headless.Events.Count(name => name == GameMessage.Close_QuestionNaire));

        // The next login loads the answered questionnaires.
        Headless.Until(() => responses.Count == 2);
        Singleton<NetStreamLogger>.Instance.LogMsgMonitorCB = null;
        player.Call("LogOut()");
        PlatformManager.Instance.oZRIData = new PlatformManager.OZRIData();
        player.CallAndAwait("LogIn('ann', 'secret')", "servers"); // players without a character choose again
        player.CallAndAwait("ChooseServer(1)", "roles");
        Headless.Until(() => PlatformManager.Instance.oZRIData.questionnaires == ",12,40");
    });
}
