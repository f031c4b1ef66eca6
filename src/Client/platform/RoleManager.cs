namespace Game;

/// <summary>Remembers what the player's role is called.</summary>
[ForScripts]
public sealed class RoleManager : Singleton<RoleManager>
{
    string _strRoleNickName = "";

    public string GetRoleNickName() => _strRoleNickName;

    public void SetRoleNickName(string name) => _strRoleNickName = name;
}
