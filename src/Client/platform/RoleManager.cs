namespace Game;

/// <summary>Remembers what the player's role is called.</summary>
[ForScripts]
public sealed class RoleManager : Singleton<RoleManager>
{
    string nickName = "";

    public string GetRoleNickName() => nickName;

    public void SetRoleNickName(string name) => nickName = name;
}
