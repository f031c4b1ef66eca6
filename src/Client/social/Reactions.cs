/*
 * Passes the server's messages about a visited home on to HomeVisitorManager, which keeps the
 * state.
 */
using Tovrin;

namespace Game;

public sealed partial class GTovrinProtocolImpl
{
    protected override void ON_Server_Get_Visitor_List(Server_Get_Visitor_List message) =>
        HomeVisitorManager.Instance.ON_Server_Get_Visitor_List(message);

    /// <summary>
    /// Replaces the host's details, but adds the unit ids to those already held until Init clears
    /// them.
    /// </summary>
    protected override void ON_Server_Alter_List(Server_Alter_List message) =>
        HomeVisitorManager.Instance.ON_Server_Alter_List(message);

    protected override void ON_Server_Get_Elf_Reward_Rsp(Server_Get_Elf_Reward_Rsp message) =>
        HomeVisitorManager.Instance.ON_Server_Get_Elf_Reward_Rsp(message);

    protected override void ON_Server_Home_Info(Server_Home_Info message) =>
        HomeVisitorManager.Instance.ON_Server_Home_Info(message);
}
