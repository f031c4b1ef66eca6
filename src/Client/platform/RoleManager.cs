namespace Game;

/// <summary>Stores the name of the player's character.</summary>
[ForScripts]
public sealed class RoleManager : Singleton<RoleManager>
{
    string nickName = "";

    public string GetRoleNickName() => nickName;

    public void SetRoleNickName(string name) => nickName = name;
}
