namespace Game;

/// <summary>The player's characters on one server. Filled by scripts.</summary>
[ForScripts]
public sealed class ServerHaveRoleInfo
{
    public ServerLstInfoServers? serverinfo { get; set; }

    public List<SimpleRoleInfo_Temp> roleinfo { get; set; } = [];
}

/// <summary>A short description of a character, for lists.</summary>
[ForScripts]
public sealed class SimpleRoleInfo_Temp
{
    public int serverid { get; set; }

    public int RoleID { get; set; }

    public string RoleName { get; set; } = "";

    public int Level { get; set; }
}

/// <summary>A short description of a character, with the avatar.</summary>
[ForScripts]
public sealed class NormalRoleInfo_Temp
{
    public int serverid { get; set; }

    public int RoleID { get; set; }

    public string RoleName { get; set; } = "";

    public int Level { get; set; }

    public string avatar { get; set; } = "";
}
