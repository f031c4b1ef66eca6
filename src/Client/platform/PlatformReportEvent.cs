/*
 * Fixes the texts under which game events are reported, as shared constants. PlatformEventName has
 * one text per event, equal to the constant's name, while PlatformReportEvent keeps a separate
 * text per analytics service for the same moment. Nothing here sends an event or picks a service,
 * so the caller has to choose the constant with the right prefix. The compiler copies constant
 * values into the code that uses them, so that code has to be compiled again after a change.
 */
namespace Game;

/// <summary>The names of reported events about settings, quick chat and the tutorial.</summary>
[ForScripts]
public static class PlatformEventName
{
    public const string SETTING_PLAYERATTRIBUTE = "SETTING_PLAYERATTRIBUTE";
    public const string SETTING_MOVETYPE = "SETTING_MOVETYPE";
    public const string SETTING_SHOWMONSTERBLOOD = "SETTING_SHOWMONSTERBLOOD";
    public const string SETTING_HURTNUMBER = "SETTING_HURTNUMBER";
    public const string SETTING_BUILDSCALEPREVIEW = "SETTING_BUILDSCALEPREVIEW";
    public const string SETTING_LOCKEDATTACK = "SETTING_LOCKEDATTACK";
    public const string SETTING_FREEATTACK = "SETTING_FREEATTACK";
    public const string SETTING_SHIELDTEAMINVITE = "SETTING_SHIELDTEAMINVITE";
    public const string SETTING_PRIMARYRANGEMODE = "SETTING_PRIMARYRANGEMODE";
    public const string SETTING_PRIMARYTARGETSHOWNUM = "SETTING_PRIMARYTARGETSHOWNUM";
    /// <summary>
    /// Name and value share one spelling, QUCIK. The value identifies the event, so a different
    /// spelling would count as a different event.
    /// </summary>
    public const string QUCIKCOMMAND_SENDQUICKTALK = "QUCIKCOMMAND_SENDQUICKTALK";
    public const string QUCIKCOMMAND_SENDQUICKACTION = "QUCIKCOMMAND_SENDQUICKACTION";
    public const string BEGINNER_GUIDENODE = "BEGINNER_GUIDENODE";
}

/// <summary>The names of events that report the player's progress. Each analytics service has its own.</summary>
[ForScripts]
public static class PlatformReportEvent
{
    public const string APPFLYER_FirsttimeActivated = "af_firsttime_activated";
    public const string APPFLYER_ActivatedApp = "af_activated_app";
    public const string APPFLYER_ResDownloadStart = "af_res_download_start";
    public const string APPFLYER_ResDownloadComplete = "af_res_download_complete";
    public const string APPFLYER_CompleteRegistration = "af_complete_registration";
    public const string APPFLYER_Login = "af_login";
    public const string APPFLYER_TutorialStart = "af_tutorial_start";
    public const string APPFLYER_TutorialCompletion = "af_tutorial_completion";

    public const string Firebase_FirsttimeActivated = "firsttime_activated";
    public const string Firebase_ActivatedApp = "activated_app";
    public const string Firebase_ResDownloadStart = "res_download_start";
    public const string Firebase_ResDownloadComplete = "res_download_complete";
    public const string Firebase_CompleteRegistration = "complete_registration";
    public const string Firebase_Login = "login";
    public const string Firebase_TutorialStart = "tutorial_start";
    /// <summary>
    /// Breaks the pattern of its group. The other values are the APPFLYER ones without af_, as
    /// af_login becomes login, but af_tutorial_completion corresponds to completed_tutorial, so
    /// these names can't be built by cutting the prefix.
    /// </summary>
    public const string Firebase_TutorialCompletion = "completed_tutorial";

    /// <summary>
    /// The texts for this service follow no single scheme: some are phrases with spaces, others
    /// upper-case identifiers. They can't be derived from the other groups.
    /// </summary>
    public const string Facebook_FirsttimeActivated = "App Installs";
    public const string Facebook_ActivatedApp = "Lanch App";
    public const string Facebook_ResDownloadStart = "EVENT_NAME_RES_DOWNLOAD_START";
    public const string Facebook_ResDownloadComplete = "EVENT_NAME_RES_DOWNLOAD_COMPLETE";
    public const string Facebook_CompleteRegistration = "Complete Registration";
    public const string Facebook_Login = "EVENT_NAME_LOGIN";
    public const string Facebook_TutorialStart = "EVENT_NAME_TUTORIAL_START";
    public const string Facebook_TutorialCompletion = "Tutorials Completed";

    /// <summary>
    /// These steps have a text for this service only. The value is af_ plus the rest of the
    /// constant's name, with UI in capitals: APPFLYER_UI_server_select gives af_UI_server_select.
    /// </summary>
    public const string APPFLYER_UI_init = "af_UI_init";
    public const string APPFLYER_UI_bundle = "af_UI_bundle";
    public const string APPFLYER_UI_resource = "af_UI_resource";
    public const string APPFLYER_UI_updated = "af_UI_updated";
    public const string APPFLYER_UI_login = "af_UI_login";
    public const string APPFLYER_UI_server_select = "af_UI_server_select";
    public const string APPFLYER_UI_compliance = "af_UI_compliance";
    public const string APPFLYER_UI_start = "af_UI_start";
    public const string APPFLYER_UI_survey = "af_UI_survey";
    public const string APPFLYER_UI_customization = "af_UI_customization";
    public const string APPFLYER_UI_enter = "af_UI_enter";
}
