namespace Game;

/// <summary>Remembers what the player's role is called.</summary>
[ForScripts]
public sealed class RoleManager : Singleton<RoleManager>
{
    string strRoleNickName = "";

    public string GetRoleNickName() => strRoleNickName;

    public void SetRoleNickName(string name) => strRoleNickName = name;
}
