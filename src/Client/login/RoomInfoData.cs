namespace Game;

/// <summary>The room that a friend is in, as the friend service describes it.</summary>
[ForScripts]
public sealed class RoomInfoData
{
    public long roomid { get; set; }

    public string? name { get; set; }

    public int lv { get; set; }

    public RoleInfo[]? role_id_list { get; set => field = FriendInfoData.WithoutNulls(value); }

    public int playermax { get; set; }

    public long masterid { get; set; }

    /// <summary>The chapter of the story; 0 in a public room.</summary>
    public int charpter { get; set; }

    public int mode { get; set; }

    public long createtime { get; set; }

    public int search_theme { get; set; }

    public string? search_name { get; set; }

    public int day { get; set; }
}

/// <summary>A player in the room.</summary>
[ForScripts]
public sealed class RoleInfo
{
    public long role_id { get; set; }

    public string? icon_md5 { get; set; }
}
