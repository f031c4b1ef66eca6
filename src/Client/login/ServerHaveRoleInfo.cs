namespace Game;

/// <summary>The player's roles on one server; scripts fill it.</summary>
[ForScripts]
public sealed class ServerHaveRoleInfo
{
    public ServerLstInfoServers? serverinfo { get; set; }

    public List<SimpleRoleInfo_Temp> roleinfo { get; set; } = [];
}

/// <summary>A role in few words, for lists.</summary>
[ForScripts]
public sealed class SimpleRoleInfo_Temp
{
    public int serverid { get; set; }

    public int RoleID { get; set; }

    public string RoleName { get; set; } = "";

    public int Level { get; set; }
}

/// <summary>The same with its looks.</summary>
[ForScripts]
public sealed class NormalRoleInfo_Temp
{
    public int serverid { get; set; }

    public int RoleID { get; set; }

    public string RoleName { get; set; } = "";

    public int Level { get; set; }

    public string avatar { get; set; } = "";
}
