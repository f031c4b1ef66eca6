/*
 * Decides which types of the message assembly scripts can see, and supplies protobuf schemas.
 * ScriptTypes passes Includes as the filter when it adds the assembly of Server_Prop to the
 * exported types. The two parts work separately: the hidden names restrict only that filter, while
 * Schemas hands out whole file descriptors.
 */
using Google.Protobuf.Reflection;
using Tovrin;

namespace Game;

/// <summary>The messages and table rows that scripts can use: all that aren't nested, except a few.</summary>
static class ScriptMessages
{
    /// <summary>
    /// Compared only with the text before the first dot, so each entry must be a top-level
    /// namespace, and types in namespaces below it pass too.
    /// </summary>
    static readonly string[] namespaces =
    [
        nameof(Tovrin), nameof(Clientsave), nameof(NotifyLobbyGame), nameof(MicroServiceProto), nameof(PallixResource),
    ];

    /// <summary>
    /// Names without their namespace, compared exactly and with case. An entry hides the name in
    /// all of the namespaces above.
    /// </summary>
    static readonly HashSet<string> hidden =
    [
        // game
        "Server_Home_Npc_Talk_Rsp", "Server_Birdcage_Feed", "Server_All_FinishTask_Ntf", "Client_Side_Task_Submit_Req",
        "Client_Change_Channel_Req", "TeamMemberPetInfo", "Client_Instance_Team_Join_Apply_Auto_Consent",
        "Server_Roguelike_Select_Talent_Rsp", "Cell_Unlock_State", "Server_Update_Cell_Unlock_State_Ntf",
        "sLanguageLocal", "Server_DoConfigLocalLanguageReq", "ActReachConditionInfo", "Server_ConfigActAdJumpQuestReq",
        "Server_Ad_Quest_Ntf", "Server_Recharge_Activity_Ntf", "Client_Recharge_Activity_Claim_Reward",
        "Server_Home_Activity", "Background_Box_Info", "Server_Background_Box_Infos_Ntf",
        "Client_Equip_Background_Box_Req", "Server_Equip_Background_Box_Rsp", "Server_Op_Background_Box_Ntf",
        "Gacha_Reward", "Client_Weapon_Plug_Lock_Req", "Server_Weapon_Plug_Lock_Rsp", "Sharing_Info",
        "Server_Sharing_Info_Ntf", "Client_Camera_Photo_Success", "Server_Function_Switch_Rsp", "SubFuncInfo",
        "FuncInfo", "Server_Function_Switch_Info", "TopicActivityJump", "Server_Topic_Activity_Jump_Ntf", "ItemGroup",
        "MachiningResult", "Client_MachiningCenter_Req", "Server_MachiningCenter_Rsp", "Client_Qlog_Record_Ntf",
        "Client_Activity_AD_Ntf",
        // lobby
        "Instruction", "Client_AntiAddiction", "Server_AntiAddiction_res", "QLogInfo",
        // client records
        "PushMsgItem", "RedDotInfo", "RedDotModelInfo",
        // notices between servers
        "LG_SendMail", "GL_SendMail", "LG_PayCancel", "GL_PayCancel",
    ];

    /// <summary>The schemas for the module "pb". Created on first use, because this takes a while.</summary>
    public static IEnumerable<FileDescriptor> Schemas
    {
        get
        {
            // Each enumeration runs through this list again and fetches a descriptor only when the
            // caller moves on to it, so a caller that stops early doesn't touch the later ones.
            yield return TovrinReflection.Descriptor;
            yield return GameClientReflection.Descriptor;
            yield return BaseReflection.Descriptor;
            yield return ShareReflection.Descriptor;
            yield return HomelandProsperityMsgReflection.Descriptor;
            yield return RankMsgReflection.Descriptor;
            yield return RougelikeMsgReflection.Descriptor;
            yield return ShadowBookRankMsgReflection.Descriptor;
            yield return SuccessRankMsgReflection.Descriptor;
            yield return Clientsave.ClientSaveDataReflection.Descriptor;
            yield return NotifyLobbyGame.NotifyGameReflection.Descriptor;
            yield return MicroServiceProto.MicroServiceReflection.Descriptor;
        }
    }

    /// <param name="fullName">Contains "+" for nested types.</param>
    public static bool Includes(string fullName)
    {
        // For "Tovrin.Server_Prop" this is 6, so "Tovrin" and "Server_Prop" are looked up and the
        // type is included, while "Tovrin.RedDotInfo" is refused as hidden. A name without a dot
        // gives -1, which must be rejected before the slices below, because they would throw.
        int dot = fullName.IndexOf('.');
        return dot > 0 && !fullName.Contains('+')
            && namespaces.Contains(fullName[..dot]) && !hidden.Contains(fullName[(dot + 1)..]);
    }
}
