using Tovrin;

namespace Game;

public sealed partial class GTovrinProtocolImpl
{
    protected override void ON_Server_Get_Visitor_List(Server_Get_Visitor_List message) =>
        HomeVisitorManager.Instance.ON_Server_Get_Visitor_List(message);

    protected override void ON_Server_Alter_List(Server_Alter_List message) =>
        HomeVisitorManager.Instance.ON_Server_Alter_List(message);

    protected override void ON_Server_Get_Elf_Reward_Rsp(Server_Get_Elf_Reward_Rsp message) =>
        HomeVisitorManager.Instance.ON_Server_Get_Elf_Reward_Rsp(message);

    protected override void ON_Server_Home_Info(Server_Home_Info message) =>
        HomeVisitorManager.Instance.ON_Server_Home_Info(message);

    protected override void ON_Server_Chat_Service_Info(Server_Chat_Service_Info message) =>
        ChatManager.GetInstance().ON_Server_Chat_Service_Info(message);

    protected override void ON_Server_Chat_Token_Rsp(Server_Chat_Token_Rsp message) =>
        ChatManager.GetInstance().ON_Server_Chat_Token_Rsp(message);

    protected override void ON_Server_World_Channel(Server_World_Channel message) =>
        ChatManager.GetInstance().ON_Server_World_Channel(message);

    protected override void ON_Server_Channel_Info(Server_Channel_Info message) =>
        ChatManager.GetInstance().ON_Server_Channel_Info(message);
}
