using System.Text.Json;
using System.Xml;
using System.Xml.Linq;
using Engine;
using Tovrin;

namespace Game;

/// <summary>The role's letters, as the lobby keeps them. What becomes of them scripts ask for themselves.</summary>
[ForScripts]
public sealed class MailManager : Singleton<MailManager>, ILogout
{
    /// <summary>What a letter's subject says of the form of its text.</summary>
    const string InLanguages = "2";
    const string FromServerTexts = "3";

    readonly Dictionary<ulong, Mail> mailDic = [];
    readonly Dictionary<ulong, Attachment> attachmentDic = [];
    long nowRoleId;
    bool listens;

    /// <summary>The whole list is on its way, and letters have come meanwhile that it may not hold.</summary>
    bool isListComing;
    bool hasNews;

    /// <summary>Something new can be read or taken.</summary>
    public bool IsExistMailRead() => mailDic.Values.Any(IsNew);

    /// <summary>The latest first.</summary>
    public List<Mail> GetMails() => [.. mailDic.Values.OrderByDescending(mail => mail.ReceiveTime)];

    /// <inheritdoc cref="GetMails"/>
    public List<ulong> GetMailIDListAfterSort() => [.. GetMails().Select(mail => mail.MailId)];

    /// <summary>What lies in a letter, taken or not.</summary>
    public IEnumerable<MailItem> GetItems(ulong mailId) => attachmentDic.TryGetValue(mailId, out var things) ? things.Items : [];

    /// <summary>A text's key; scripts can't read what is no text.</summary>
    public string GetSender(ulong mailId) => mailDic.TryGetValue(mailId, out var mail) ? mail.SenderInfo.ToStringUtf8() : "";

    /// <summary>In the player's language.</summary>
    public void GetTittleText(ulong mailId, out string title, out string content)
    {
        (title, content) = ("default-tittle", "default-content");
        if (!mailDic.TryGetValue(mailId, out var mail) || Read(mail.Contents) is not { } text)
            return;
        if (mail.Subject == FromServerTexts)
            (title, content) = (ServerText(text.subjectid), ServerText(text.contentid));
        else if (mail.Subject == InLanguages && (Find(LanguageManager.Instance.CurLanguageCode) ?? Find(LanguageManager.DefalutLanguageCode)) is { } own)
            (title, content) = (own.Title ?? "", own.Content ?? "");

        MailContentSinge? Find(string code) => text.list?.FirstOrDefault(entry => entry.Language == code);
    }

    /// <summary>Finds the player's own text among those for several languages and countries.</summary>
    /// <param name="text">XML; what is none, or is written otherwise, comes back as it is.</param>
    public static string GetText(string text)
    {
        try
        {
            using var reader = XmlReader.Create(new StringReader(text));
            if (XElement.Load(reader) is not { Name.LocalName: "root" } root || root.Element("default") is not { } found)
                return text;
            string country = PlatformManager.Instance.Country;
            if (country.Length > 0 && root.Element(LanguageManager.Instance.CurLanguageCode) is { } own)
                return (own.Element(country) ?? own.Element("default"))?.Value ?? text;
            return found.Value;
        }
        catch (XmlException)
        {
            return text;
        }
    }

    /// <summary>Scripts know better than the service whether the player has read a letter.</summary>
    public void SetMailRead(ulong mailId, bool isRead)
    {
        if (!mailDic.TryGetValue(mailId, out var mail))
            return;
        mail.IsRead = isRead;
        GameEvents.MailMsg_Exist_NoRead.Raise(IsExistMailRead());
    }

    /// <summary>The player stands in a room.</summary>
    public void Login(long roleId)
    {
        if (roleId == nowRoleId)
            return;
        if (!listens)
        {
            // After the friends' service, which says that the player is there: nobody else is answered.
            listens = true;
            GameEvents.GameServerReconnectSuccessMsg.Add(Subscribe);
        }
        OnLogoutClean();
        nowRoleId = roleId;
        Subscribe();
    }

    public void OnLogoutClean()
    {
        if (nowRoleId != 0)
            Send(MailCode.CodeMailUnsubscribe);
        nowRoleId = 0;
        mailDic.Clear();
        attachmentDic.Clear();
    }

    internal void ON_Server_Rece_Mail_Rsp(Server_Rece_Mail_Rsp answer)
    {
        switch (answer.Code)
        {
            case MailCode.CodeMailList:
                SetMailList(answer.Clone());
                isListComing = false;
                if (hasNews)
                    AskForList();
                break;
            case MailCode.CodeMailNew when isListComing:
                hasNews = true;
                break;
            case MailCode.CodeMailNew:
                AskForList();
                break;
            default:
                foreach (ulong id in answer.MailIds)
                    Change(id, answer.Code);
                if (answer.Code == MailCode.CodeMailAttachments)
                    TellGains(answer.MailIds);
                break;
        }
        GameEvents.MailMsg_Refresh_Msg.Raise();
        GameEvents.MailMsg_Exist_NoRead.Raise(answer.Code == MailCode.CodeMailNew || IsExistMailRead());
    }

    /// <summary>The player sees at once what he has taken, and how much of it altogether.</summary>
    void TellGains(IEnumerable<ulong> letters)
    {
        var gains = new Dictionary<int, int>();
        foreach (var item in letters.SelectMany(GetItems))
            gains[(int)item.Itemid] = gains.GetValueOrDefault((int)item.Itemid) + (int)item.Num;
        GameApp.Instance.EventManager.DispatchQueueEvent(EventQueueName.EventNodeGetItemTips, "reward", gains);
    }

    static MailContentLst? Read(string contents)
    {
        try
        {
            return JsonSerializer.Deserialize<MailContentLst>(contents);
        }
        catch (JsonException)
        {
            Log.Error("Mail Content Json Error-->" + contents);
            return null;
        }
    }

    static string ServerText(int id) => LanguageManager.Instance.GetText(LanguageManager.GetServerKey((ulong)id));

    bool IsNew(Mail mail) => attachmentDic.ContainsKey(mail.MailId) ? !mail.IsAttachmentsGet : !mail.IsRead;

    void Subscribe()
    {
        if (nowRoleId == 0)
            return;
        Send(MailCode.CodeMailSubscribe);
        AskForList();
    }

    void AskForList()
    {
        (isListComing, hasNews) = (true, false);
        Send(MailCode.CodeMailList);
    }

    void Send(MailCode code) =>
        GNetUtil.SendNetMessage(new Client_Send_Mail_Req { Code = code, RoleId = (ulong)nowRoleId }, GLobbyTcpConnect.Name);

    void SetMailList(Server_Rece_Mail_Rsp answer)
    {
        mailDic.Clear();
        attachmentDic.Clear();
        foreach (var mail in answer.Mail)
            mailDic[mail.MailId] = mail;
        foreach (var things in answer.Attachment)
            attachmentDic[things.MailId] = things;
    }

    void Change(ulong id, MailCode what)
    {
        if (!mailDic.TryGetValue(id, out var mail))
            return;
        mail.IsRead |= what is MailCode.CodeMailDetail or MailCode.CodeMailAttachments;
        mail.IsAttachmentsGet |= what == MailCode.CodeMailAttachments;
        if (what != MailCode.CodeMailRemove)
            return;
        mailDic.Remove(id);
        attachmentDic.Remove(id);
    }

    // As they are written in letters.
    sealed record MailContentLst(MailContentSinge[]? list, int subjectid, int contentid);

    sealed record MailContentSinge(string? Language, string? Title, string? Content);
}
