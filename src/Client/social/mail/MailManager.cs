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
    const string TranslatedText = "2";
    const string ServerTextIds = "3";

    readonly Dictionary<ulong, Mail> mailDic = [];
    readonly Dictionary<ulong, Attachment> attachmentDic = [];
    long nowRoleId;
    bool isListening;

    /// <summary>Whether the client is waiting for the list of letters. The list may lack letters that arrive in the meantime.</summary>
    bool isListRequested;
    /// <summary>Whether new letters have arrived since the list was requested.</summary>
    bool hasNewMail;

    /// <summary>Whether there are unread letters or attachments to take.</summary>
    public bool IsExistMailRead() => mailDic.Values.Any(IsNew);

    public List<Mail> GetMails() => [.. mailDic.Values.OrderByDescending(mail => mail.ReceiveTime)];

    public List<ulong> GetMailIDListAfterSort() => [.. GetMails().Select(mail => mail.MailId)];

    /// <summary>A letter's attachments, taken or not.</summary>
    public IEnumerable<MailItem> GetItems(ulong mailId) => attachmentDic.TryGetValue(mailId, out var attachment) ? attachment.Items : [];

    /// <summary>The key of the sender's name, as text, because scripts can't read bytes.</summary>
    public string GetSender(ulong mailId) => mailDic.TryGetValue(mailId, out var mail) ? mail.SenderInfo.ToStringUtf8() : "";

    public void GetTittleText(ulong mailId, out string title, out string content)
    {
        (title, content) = ("default-tittle", "default-content");
        if (!mailDic.TryGetValue(mailId, out var mail) || Read(mail.Contents) is not { } text)
            return;
        if (mail.Subject == ServerTextIds)
            (title, content) = (ServerText(text.subjectid), ServerText(text.contentid));
        else if (mail.Subject == TranslatedText && (Find(LanguageManager.Instance.CurLanguageCode) ?? Find(LanguageManager.DefalutLanguageCode)) is { } translation)
            (title, content) = (translation.Title ?? "", translation.Content ?? "");

        MailContentSinge? Find(string code) => text.list?.FirstOrDefault(entry => entry?.Language == code);
    }

    /// <summary>Finds the text for the player's language and country.</summary>
    /// <param name="text">XML. Anything else is returned unchanged.</param>
    public static string GetText(string text)
    {
        try
        {
            using var reader = XmlReader.Create(new StringReader(text));
            if (XElement.Load(reader) is not { Name.LocalName: "root" } root || root.Element("default") is not { } defaultText)
                return text;
            string country = PlatformManager.Instance.Country;
            if (country.Length > 0 && root.Element(LanguageManager.Instance.CurLanguageCode) is { } translation)
                return (translation.Element(country) ?? translation.Element("default"))?.Value ?? text;
            return defaultText.Value;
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
        if (!isListening)
        {
            // Listen only now, so that Subscribe runs after FriendsManager's login. The mail service only answers players who are online.
            isListening = true;
            GameEvents.GameServerReconnectSuccessMsg.Add(Subscribe);
        }
        OnLogoutClean();
        nowRoleId = roleId;
        Subscribe();
    }

    /// <summary>Ends the subscription. The letters stay until the next list.</summary>
    public void Logout()
    {
        if (nowRoleId != 0)
            Send(MailCode.CodeMailUnsubscribe);
        nowRoleId = 0;
    }

    public void OnLogoutClean()
    {
        Logout();
        mailDic.Clear();
        attachmentDic.Clear();
    }

    /// <summary>Handles a message from the mail service.</summary>
    public void RefreshMail(Server_Rece_Mail_Rsp response)
    {
        switch (response.Code)
        {
            case MailCode.CodeMailList:
                SetMailList(response.Clone());
                break;
            case MailCode.CodeMailDetail:
                SetMailDetail(response);
                break;
            case MailCode.CodeMailRemove:
                SetMailRemove(response);
                break;
            case MailCode.CodeMailAttachments:
                GetMailAttachments(response);
                break;
            case MailCode.CodeMailNew:
                GetMailNew();
                break;
        }
        GameEvents.MailMsg_Refresh_Msg.Raise();
        GameEvents.MailMsg_Exist_NoRead.Raise(response.Code == MailCode.CodeMailNew || IsExistMailRead());
    }

    /// <summary>The player has read letters.</summary>
    public void SetMailDetail(Server_Rece_Mail_Rsp response)
    {
        foreach (ulong id in response.MailIds)
            SetMailRead(id, isRead: true);
    }

    public void SetMailRemove(Server_Rece_Mail_Rsp response)
    {
        foreach (ulong id in response.MailIds)
        {
            mailDic.Remove(id);
            attachmentDic.Remove(id);
        }
    }

    /// <summary>The player has taken attachments. Shows their total.</summary>
    public void GetMailAttachments(Server_Rece_Mail_Rsp response)
    {
        foreach (ulong id in response.MailIds)
        {
            mailDic.GetValueOrDefault(id)?.IsAttachmentsGet = true;
            SetMailRead(id, isRead: true);
        }
        var items = new Dictionary<int, int>();
        foreach (var item in response.MailIds.SelectMany(GetItems))
            items[(int)item.Itemid] = items.GetValueOrDefault((int)item.Itemid) + (int)item.Num;
        GameApp.Instance.EventManager.DispatchQueueEvent(EventQueueName.EventNodeGetItemTips, "reward", items);
    }

    /// <summary>Requests the letters again, because a new one has arrived.</summary>
    public void GetMailNew()
    {
        if (isListRequested)
            hasNewMail = true;
        else
            RequestList();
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
        RequestList();
    }

    void RequestList()
    {
        (isListRequested, hasNewMail) = (true, false);
        Send(MailCode.CodeMailList);
    }

    void Send(MailCode code) =>
        GNetUtil.SendNetMessage(new Client_Send_Mail_Req { Code = code, RoleId = (ulong)nowRoleId }, GLobbyTcpConnect.Name);

    void SetMailList(Server_Rece_Mail_Rsp response)
    {
        mailDic.Clear();
        attachmentDic.Clear();
        foreach (var mail in response.Mail)
            mailDic[mail.MailId] = mail;
        foreach (var attachment in response.Attachment)
            attachmentDic[attachment.MailId] = attachment;
        isListRequested = false;
        if (hasNewMail)
            RequestList();
    }

    // The JSON format of letters.
    sealed record MailContentLst(MailContentSinge[]? list, int subjectid, int contentid);

    sealed record MailContentSinge(string? Language, string? Title, string? Content);
}
