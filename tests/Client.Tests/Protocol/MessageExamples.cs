/*
 * Holds a table of protobuf messages, each given once as bytes and once as JSON, from which the
 * theories in MessageTests draw their cases. One theory converts each row in both directions, and
 * the other reads the bytes into a message that was filled and then cleared. A row therefore has
 * to be exact: the bytes must be just what the serializer writes for the JSON. A new row is picked
 * up by both theories without further code.
 */
namespace Game.Tests;

/// <summary>Example messages with their bytes and fields.</summary>
public static class MessageExamples
{
    /// <summary>
    /// Each row has the full name of the message type, its bytes in hexadecimal and its fields as
    /// JSON. Spaces between bytes are only for reading. Fields stand in the order in which they are
    /// serialized, and a plain field with its default value has no bytes. In "08 AC 02", 08 is the
    /// tag of field 1, and AC 02 gives 44 + 2 * 128 = 300. A 64-bit -1 takes ten bytes, while the
    /// largest unsigned 32-bit number takes five. Bytes fields are base64 in JSON, and the largest
    /// 64-bit number is quoted because a JSON number would lose digits.
    /// </summary>
    public static readonly TheoryData<string, string, string> All = new()
    {
        { "MsgHead", "12 05 11 48 FB 4D C7 18 29 20 98 F7 A6 81 03", """{"data":"EUj7Tcc=","id":41,"seed":808041368}""" },
        { "tovrin.Client_ExchangeKeyRequest", "0A 06 0E 6A 66 B7 68 13", """{"public_key":"Dmpmt2gT"}""" },
        {
            "tovrin.Server_ExchangeKeyResponse", "0A 06 F6 24 7E B9 6A BE 10 01 18 01 20 07",
            """{"public_key":"9iR+uWq+","crypto":true,"seed_cli":1,"seed_svr":7}"""
        },
        { "tovrin.Client_Guide_Qlog_Req", "08 01 10 03 18 07", """{"iGuideType":1,"FirstGuideID":3,"SecondGuideID":7}""" },
        { "pallix_resource.Resgamesetting", "08 05 12 03 61 62 63", """{"ID":5,"Key":"abc"}""" },
        { "pallix_resource.ResTask_traceList", "0A 02 08 05 0A 02 08 07", """{"List":[{"ID":5},{"ID":7}]}""" },
        { "pallix_resource.Resroguelikeevents", "3D 00 00 00 3F", """{"Coefficient":0.5}""" },
        { "pallix_resource.Resroguelike_reward", "28 AC 02 30 64", """{"maxpower":300,"minpower":100}""" },
        { "pallix_resource.Resrole_gift", "80 01 AC 02", """{"PositionID":300}""" },
        { "pallix_resource.Restimexp", "08 07 32 03 61 62 63", """{"ID":7,"Battleexp":"abc"}""" },
        {
            "pallix_resource.Rescraft_levelList", "0A 06 0A 02 61 62 10 03 0A 05 0A 01 63 10 03",
            """{"List":[{"Name":"ab","ID":3},{"Name":"c","ID":3}]}"""
        },
        { "pallix_resource.Rescreature_level", "10 07 1D 00 00 C0 3F", """{"Id":7,"Baseproficiency":1.5}""" },
        { "pallix_resource.Resfriend", "08 02 1A 02 36 30", """{"ID":2,"Value":"60"}""" },
        { "pallix_resource.Resquicktalk_action", "3D 00 00 C0 3F", """{"ActionTime":1.5}""" },
        { "DataMappingConfig", "82 F1 04 07 BA 01 01 61 D8 01 05", """{"ConfigList":[{"AssetBundle":"a","ID":5}]}""" },
        { "clientsave.MinimapSettings", "08 AC 02", """{"Scale":300}""" },
        {
            "tovrin.Client_Setting_Update", "0A 08 08 0A 12 04 43 4B 77 43",
            """{"infos":[{"key":"MinimapSettings","value":"CKwC"}]}"""
        },
        { "tovrin.Client_Enter_Game_Normal_Req", "08 AC 02 10 02", """{"role_id":300,"reconnect":2}""" },
        {
            "tovrin.Client_Play_Action_Req", "08 05 20 79 2A 05 08 64 18 C8 01 38 01",
            """{"target_obj_id":5,"action_type":121,"pos":{"x":100,"z":200},"flag":"CONTAINER_OPEN"}"""
        },
        { "tovrin.Server_AnimState_Update", "6D 00 00 C0 3F", """{"scale_x":1.5}""" },
        { "tovrin.Client_Play_Action_Req", "08 FF FF FF FF FF FF FF FF FF 01", """{"target_obj_id":-1}""" },
        {
            "tovrin.Server_Action_Start", "08 1F 10 E9 07 18 D2 0F",
            """{"action_type":"game_action_open","action_obj_id":1001,"action_target_id":2002}"""
        },
        { "tovrin.Client_Weapon_Selected", "08 09 12 03 62 6F 77 18 02", """{"obj_id":9,"weapon_name":"bow","weapon_type":2}""" },
        {
            "tovrin.Server_Puzzle_Ntf", "12 06 0A 01 61 0A 01 62 28 01",
            """{"imagelist":[{"imagename":["a","b"]}],"available":true}"""
        },
        { "tovrin.Server_Gift_List_Ntf", "0A 04 08 03 10 02", """{"giftlist":[{"gift_id":3,"gift_num":2}]}""" },
        { "tovrin.NpcInfo", "22 03 01 00 01 3A 03 01 AC 02", """{"unlockprogress":[true,false,true],"giftlist":[1,300]}""" },
        { "tovrin.Client_Send_Npc_Gift_Req", "08 E9 07 12 00", """{"obj_id":1001,"gift":{}}""" },
        { "tovrin.DB_Item", "08 01 20 05", """{"type":1,"num":5}""" },
        { "tovrin.Common_Item", "A2 01 03 61 62 63 AA 01 02 07 23", """{"prefab_name":"abc","acions":[7,35]}""" },
        { "tovrin.Server_Update_Bag", "08 05 10 03 20 AC 02 A2 01 00", """{"key":5,"valint":3,"itemobjid":300,"additem":{}}""" },
        {
            "tovrin.Client_Item_Swap_Pos_Req", "0A 0B 08 02 10 07 18 01 20 03 28 AC 02 0A 00",
            """{"swap_info":[{"index_front":2,"index_after":7,"front_type":1,"after_type":3,"objid_front":300},{}]}"""
        },
        {
            "tovrin.Client_Sullbeck_PotCook_Start_Req", "0A 02 01 01 12 02 03 05 18 C8 01",
            """{"bag_type":[1,1],"item_index":[3,5],"firepit_guid":200}"""
        },
        {
            "tovrin.Client_Home_Build_Req",
            "0A 12 08 07 10 96 01 20 CE FF FF FF FF FF FF FF FF 01 28 5A 1A 03 08 AC 02 28 02",
            """{"build":[{"building_id":7,"x":150,"z":-50,"dir":90}],"recycle":[{"obj_id":300}],"layout_id":2}"""
        },
        { "tovrin.Task_Entry", "08 E9 07 30 01 5A 04 EA 07 EB 07", """{"task_id":1001,"status":1,"next_taskid":[1002,1003]}""" },
        { "tovrin.Server_DailyTask_Rsp", "0A 04 08 07 10 02 10 01", """{"tasklist":[{"taskid":7,"id":2}],"day_award":1}""" },
        { "tovrin.Tabs", "08 02 12 02 08 05 18 01", """{"tabid":2,"tasks":[{"taskid":5}],"state":true}""" },
        {
            "tovrin.Server_Chat_Ntf", "0A 02 68 69 10 07 1A 05 08 02 12 01 78",
            """{"chat_content":"hi","obj_id":7,"para":[{"type":2,"value":"x"}]}"""
        },
        {
            "tovrin.Client_Guildhonor_Req", "08 01 12 03 61 62 63 18 07 20 0A",
            """{"opcode":"HONOR_ADD","guildname":"abc","roleid":7,"number":10}"""
        },
        { "tovrin.RankItem", "22 0B 05 FF FF FF FF FF FF FF FF FF 01", """{"sort_fields":[5,-1]}""" },
        { "tovrin.TeamMember", "2A 00 2A 01 61 4A 02 01 02", """{"iconname":["","a"],"supply_id":[1,2]}""" },
        { "tovrin.TeamMemberHealth", "08 07 15 00 00 00 3F", """{"memberid":7,"healthpercent":0.5}""" },
        {
            "tovrin.Server_Instance_Team_Get_Prize", "08 03 80 01 01 AA 01 04 10 02 18 07",
            """{"instid":3,"accumulateCountUsed":1,"exchange_loot":[{"num":2,"id":7}]}"""
        },
        {
            "tovrin.NotifyMatchFinish", "1A 02 08 05 22 02 08 06",
            """{"playerInfoA":[{"playerUUID":5}],"playerInfoB":[{"playerUUID":6}]}"""
        },
        {
            "tovrin.Server_Roguelike_Info", "08 03 2A 06 08 01 10 64 20 01",
            """{"cur_floor":3,"floor_info_list":[{"floor":1,"cover_rate":100,"prize_flag":1}]}"""
        },
        {
            "tovrin.PerkItem", "08 07 40 01 4A 04 08 03 10 02",
            """{"perkid":7,"isnew":true,"fitnessreward":[{"item_id":3,"item_count":2}]}"""
        },
        {
            "tovrin.Server_Gifts_Ntf", "0A 04 08 01 10 01 0A 02 08 02 18 03",
            """{"gifts":[{"gift_id":1,"gift_lv":1},{"gift_id":2}],"cur_points":3}"""
        },
        {
            "tovrin.Server_Open_Wardrobe_Rsp", "08 05 12 04 08 01 10 07 20 02",
            """{"obj_id":5,"wardrobe_skin":[{"state":true,"skin_id":7}],"reel":2}"""
        },
        {
            "tovrin.PetInfo", "4A 03 0A 01 61 4A 00 62 03 03 AC 02 A0 01 01",
            """{"skin":[{"skin":"a"},{}],"notice_spot":[3,300],"is_hide":true}"""
        },
        { "tovrin.Server_Currency_Ntf", "12 04 08 01 10 64", """{"currency":{"type":1,"num":100}}""" },
        {
            "tovrin.Server_Battle_Pass",
            "08 96 01 10 02 18 01 20 01 2A 04 08 01 10 01 32 08 08 01 12 04 08 65 10 03 38 D8 04",
            """
            {"exp":150,"level":2,"is_buy_bp":true,"current_week":1,"rewards":[{"level":1,"is_claim":true}],
            "tasks":[{"week":1,"tasks":[{"task_id":101,"process":3}]}],"left_time":600}
            """
        },
        { "tovrin.Client_Update_Red_Spot", "0A 01 61 12 01 62", """{"add_red_spot":["a"],"del_red_spot":["b"]}""" },
        {
            "notify_lobby_game.GL_MatchStart",
            "08 01 10 02 1A 00 20 03 28 04 32 01 73 3A 01 61 40 05 48 06 52 01 6F",
            """
            {"role_id":1,"roomtype":2,"roleinfo":{},"people_pattern":3,"difficulty":4,
            "GameSvrId":"s","vGameAppid":"a","PlatID":5,"iZoneAreaID":6,"vopenid":"o"}
            """
        },
        {
            "notify_lobby_game.LG_ClientSwitchRsp", "10 05 18 02 22 01 72 2A 01 75 3A 04 0A 02 01 02 40 07",
            """{"role_id":5,"room_type":2,"room_id":"r","url":"u","data_to_former_world":{"supply_id":[1,2]},"transcript_id":7}"""
        },
        { "notify_lobby_game.GL_GetRoleTeamInfo", "08 FF FF FF FF FF FF FF FF FF 01", """{"role_id":"18446744073709551615"}""" },
        { "MicroServiceProto.ServerInitRoleNameReq", "12 01 72 1A 01 FF", """{"roleID":"r","roleName":"/w=="}""" },
        {
            "MicroServiceProto.ServerQueryStatusRsp", "12 01 61 1A 01 72 20 23 28 01",
            """{"appID":"a","roleID":"r","status":"FriendChangeScene26","timeStamp":1}"""
        },
        {
            "MicroServiceProto.ServerUpdateRoleRankReq", "1A 01 72 32 03 05 AC 02 38 01",
            """{"role_id":"r","sort_fields":[5,300],"isGlobal":true}"""
        },
        { "MicroServiceProto.Guild_Create_Cost_Resource_Rsp", "08 FF FF FF FF 0F", """{"code":4294967295}""" },
    };
}
