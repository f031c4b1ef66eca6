using System.Text.Json;
using System.Xml;
using System.Xml.Linq;
using Engine;
using Tovrin;

namespace Game;

/// <summary>The character's letters, which the lobby saves. Scripts send the requests that change them.</summary>
[ForScripts]
public sealed class MailManager : Singleton<MailManager>, ILogout
{
    /// <summary>Values of a letter's subject. They determine the format of its text.</summary>
    const string InLanguages = "2";
    const string FromServerTexts = "3";

    readonly Dictionary<ulong, Mail> mailDic = [];
    readonly Dictionary<ulong, Attachment> attachmentDic = [];
    long nowRoleId;
    bool listens;

    /// <summary>The list has been requested. If new letters arrive in the meantime, it may not have them.</summary>
    bool isListComing;
    bool hasNews;

    /// <summary>Whether there are unread letters or attachments to take.</summary>
    public bool IsExistMailRead() => mailDic.Values.Any(IsNew);

    public List<Mail> GetMails() => [.. mailDic.Values.OrderByDescending(mail => mail.ReceiveTime)];

    /// <inheritdoc cref="GetMails"/>
    public List<ulong> GetMailIDListAfterSort() => [.. GetMails().Select(mail => mail.MailId)];

    /// <summary>A letter's attachments, taken or not.</summary>
    public IEnumerable<MailItem> GetItems(ulong mailId) => attachmentDic.TryGetValue(mailId, out var things) ? things.Items : [];

    /// <summary>The key of the sender's name, as text, because scripts can't read bytes.</summary>
    public string GetSender(ulong mailId) => mailDic.TryGetValue(mailId, out var mail) ? mail.SenderInfo.ToStringUtf8() : "";

    public void GetTittleText(ulong mailId, out string title, out string content)
    {
        (title, content) = ("default-tittle", "default-content");
        if (!mailDic.TryGetValue(mailId, out var mail) || Read(mail.Contents) is not { } text)
            return;
        if (mail.Subject == FromServerTexts)
            (title, content) = (ServerText(text.subjectid), ServerText(text.contentid));
        else if (mail.Subject == InLanguages && (Find(LanguageManager.Instance.CurLanguageCode) ?? Find(LanguageManager.DefalutLanguageCode)) is { } own)
            (title, content) = (own.Title ?? "", own.Content ?? "");

        MailContentSinge? Find(string code) => text.list?.FirstOrDefault(entry => entry?.Language == code);
    }

    /// <summary>Finds the text for the player's language and country.</summary>
    /// <param name="text">XML. Anything else is returned unchanged.</param>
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

    public void SetMailRead(ulong mailId, bool isRead)
    {
        if (!mailDic.TryGetValue(mailId, out var mail))
            return;
        mail.IsRead = isRead;
        GameEvents.MailMsg_Exist_NoRead.Raise(IsExistMailRead());
    }

    /// <summary>Called when the player has entered a room.</summary>
    public void Login(long roleId)
    {
        if (roleId == nowRoleId)
            return;
        if (!listens)
        {
            // This must run after FriendsManager's login. The mail service only answers players who are online.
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

    /// <summary>Shows the total of the items that the player has taken.</summary>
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

    // The JSON format of letters.
    sealed record MailContentLst(MailContentSinge[]? list, int subjectid, int contentid);

    sealed record MailContentSinge(string? Language, string? Title, string? Content);
}
