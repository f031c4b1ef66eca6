namespace Game;

public static partial class GameEvents
{
    /// <summary>The device has gone offline.</summary>
    public static readonly GameEvent GameNetDisconnect = new(GameMessage.GameNetDisconnect);
    /// <summary>The player has answered a questionnaire.</summary>
    public static readonly GameEvent Close_QuestionNaire = new(GameMessage.Close_QuestionNaire);
    /// <summary>A photo was saved, and can be shared.</summary>
    public static readonly GameEvent BeginSharePhoto = new(GameMessage.BeginSharePhoto);
    /// <summary>The notices have arrived.</summary>
    public static readonly GameEvent KELB_NOTICEDATA_BACK = new(GameMessage.KELB_NOTICEDATA_BACK);

    // The platform's responses to the requests of OzriComplianceModule.

    public static readonly GameEvent OZRI_COMPLIANCE_SET_USER_PROFILE = new(GameMessage.OZRI_COMPLIANCE_SET_USER_PROFILE);
    public static readonly GameEvent OZRI_COMPLIANCE_QUERY_USER_STATUS = new(GameMessage.OZRI_COMPLIANCE_QUERY_USER_STATUS);
    /// <summary>Contains the return code.</summary>
    public static readonly GameEvent<int> OZRI_COMPLIANCE_SET_ADULTHOOD = new(GameMessage.OZRI_COMPLIANCE_SET_ADULTHOOD);
    public static readonly GameEvent OZRI_COMPLIANCE_SET_EU_AGREE_STATUS = new(GameMessage.OZRI_COMPLIANCE_SET_EU_AGREE_STATUS);
    public static readonly GameEvent OZRI_COMPLIANCE_SEND_EMAIL = new(GameMessage.OZRI_COMPLIANCE_SEND_EMAIL);
    public static readonly GameEvent OZRI_COMPLIANCE_COMMIT_BIRTHDAY = new(GameMessage.OZRI_COMPLIANCE_COMMIT_BIRTHDAY);
    public static readonly GameEvent OZRI_COMPLIANCE_SET_PARENT_CERTIFICATE_STATUS =
        new(GameMessage.OZRI_COMPLIANCE_SET_PARENT_CERTIFICATE_STATUS);
}
