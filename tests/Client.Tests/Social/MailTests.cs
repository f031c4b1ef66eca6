using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class MailTests
{
    [Fact]
    public void WhatLiesInALetterIsTakenOnce() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var mail = MailManager.Instance;
        Headless.Until(() => mail.GetMails().Count == 1 && mail.IsExistMailRead());
        ulong letter = mail.GetMails()[0].MailId;
        mail.GetTittleText(letter, out string title, out _);
        Assert.Equal("Welcome to the valley", title);
        int before = Count("berries");
        uint inside = mail.GetItems(letter).Single(thing => thing.Itemid == 116).Num;
        for (int i = 0; i < 3; i++)
            Ask(MailCode.CodeMailAttachments, letter, 4711);
        Headless.Until(() =>
        {
            Headless.FrameWithServer(0.1); // the parcel is brought in the room's own time
            return mail.GetMails()[0].IsAttachmentsGet && Count("berries") > before;
        });

        // It can't be thrown away before the server has kept what was in it.
        int asked = 0;
        Headless.Until(() =>
        {
            if (asked++ % 100 == 0)
                Ask(MailCode.CodeMailRemove, letter);
            return mail.GetMails().Count == 0;
        });
        Assert.Equal(before + (int)inside, Count("berries"));

        static void Ask(MailCode code, params ulong[] letters) =>
            GNetUtil.SendNetMessage(new Client_Send_Mail_Req { Code = code, Mailid = { letters } }, GLobbyTcpConnect.Name);

        static int Count(string prefab) => GameApp.Instance.GameData.Self.BagData.FindItemNum(prefab);
    });
}
