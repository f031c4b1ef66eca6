using System.Text.Json;
using Engine;
using Google.Protobuf;
using Tovrin;

namespace Game;

/// <summary>What has become of the player's invitation to a friend.</summary>
[ForScripts]
public enum FriendInviteState
{
    /// <summary>There is none: he can be invited.</summary>
    INVITED,

    WAITING,
    ENTERING,
    ENTERED,

    /// <summary>He doesn't want to come.</summary>
    INFUSED,

    /// <summary>He doesn't want to be asked for a while.</summary>
    BLOCKED,
}

[ForScripts]
public enum FriendTypeEnum
{
    PLAYER,

    /// <summary>His account is linked with the player's on a platform.</summary>
    FACEBOOK,
}

/// <summary>Somebody the player knows, or who wants to be known.</summary>
[ForScripts]
public class FriendInfo
{
    /// <summary>What the friend service has said of him last.</summary>
    FriendInfoData data = new() { teamid = FriendInfoData.NoTeam };

    public string RoleID { get; init; } = "";

    /// <summary>Where he plays: those of the player's own area can be met.</summary>
    public uint AreaId => FriendsManager.GetAreaIdByUserId(RoleID);

    /// <summary>Nobody who plays, but somebody of the game's own, who can be asked about it.</summary>
    public bool BNpc { get; init; }

    public string Name { get; internal set; } = "";

    public uint Level { get; private set; }

    public string IconMd5 { get; internal set; } = "";

    public int HeadFrame { get; internal set; }

    public FriendTypeEnum FriendType { get; init; }

    public int ModID => data.mod_id;

    public int Health => data.health;

    public int Sanity => data.sanity;

    public int Hunger => data.hunger;

    public int Damage => data.damage;

    public int Speed => data.speed;

    public int MaxHealth => data.max_health;

    public int MaxHunger => data.max_hunger;

    public int MaxSanity => data.max_sanity;

    public float AttackSpeed => data.attack_speed;

    public uint Armor => data.armor;

    public EquipWeapon[] EquipWeapon => data.equip_weapon ?? [];

    public Perk[] Perks => data.perks ?? [];

    public CritterData? Critter => data.critter;

    /// <summary>The world that he is in; none when the service doesn't say.</summary>
    public RoomInfoData? RoomInfo => data.RoomInfo;

    public string TeamId => data.teamid ?? "";

    /// <summary>1 when he is in a team.</summary>
    public int IsTeam => data.teamid == FriendInfoData.NoTeam ? 0 : 1;

    /// <summary>How often he has refused, and for how many seconds he isn't to be asked again. Scripts count and begin it.</summary>
    public int BeRefusedFrequency { get; set; }

    /// <inheritdoc cref="BeRefusedFrequency"/>
    public int BeRefusedTime { get; set; }

    /// <summary>What he looks like.</summary>
    public Role_Base_Info AvatarInfo { get; private set; } = new();

    /// <summary>Where he is: see <see cref="FriendsManager.IsOnline"/>. Who was invited is there, or has gone elsewhere.</summary>
    public NotifyType Status
    {
        get;
        set
        {
            field = value;
            if (InviteState is not (FriendInviteState.ENTERING or FriendInviteState.ENTERED))
                return;
            if (value != NotifyType.FriendChangeScene26)
                InviteState = FriendInviteState.INVITED;
            else if (InviteState == FriendInviteState.ENTERING)
                SetInvite(FriendInviteState.ENTERED, 0);
        }
    }

    /// <summary>When he came or went; seconds since 1970.</summary>
    public long StatusTime { get; set; }

    public FriendInviteState InviteState { get; private set; }

    /// <summary>Seconds until he can be invited again.</summary>
    public long InviteTime { get; private set; }

    /// <summary>When he was blocked, or asked; seconds since 1970. An application is known to the service by it.</summary>
    public ulong Time { get; set; }

    /// <summary>This and the next three are known of a guild's members, and of who wants to join.</summary>
    public GuildPost GuildPost { get; private set; }

    /// <summary>When he asked to join; seconds since 1970.</summary>
    public long ApplyTime { get; private set; }

    /// <summary>What he wrote then; a space when that was nothing.</summary>
    public string ApplyContent { get; private set; } = "";

    public long Contribution { get; private set; }

    public string GuildName { get; set; } = "";

    internal void SetInvite(FriendInviteState state, long seconds) => (InviteState, InviteTime) = (state, seconds);

    /// <summary>A second has passed.</summary>
    /// <returns>Whether he can be invited or asked again from now on.</returns>
    internal bool CountDown()
    {
        bool isOver = BeRefusedTime > 0 && --BeRefusedTime == 0;
        if (isOver)
            BeRefusedFrequency = 0;
        if (InviteTime == 0 || --InviteTime > 0)
            return isOver;
        InviteState = FriendInviteState.INVITED;
        return true;
    }

    internal void SetData(MemberInfo member)
    {
        (Name, Level, IconMd5, HeadFrame) = (member.Name, member.Level, member.IconMd5, member.Avatarbox);
        (GuildPost, Contribution, Status) = (member.Post, member.Contribution, (NotifyType)member.Stateid);
        (StatusTime, ApplyTime, ApplyContent) = (member.OutTime, member.ApplyTime, member.ApplyReq.Length > 0 ? member.ApplyReq : " ");
    }

    /// <param name="read">What the friend service says of him; none when it can't be read: nothing changes.</param>
    public void SetInfoData(FriendInfoData? read)
    {
        if (read == null)
            return;
        data = read;
        (Name, Level, IconMd5, HeadFrame) = (read.name ?? "", data.new_level, data.icon_md5 ?? "", data.avatarbox);
        AvatarInfo = new Role_Base_Info
        {
            ModId = data.mod_id,
            Avatarcolor =
            {
                (data.avatar_color ?? []).Select(color => new AvatarColor { Part = color.part, R = color.R, G = color.G, B = color.B }),
            },
            Avatarstate = { (data.avatar_state ?? []).Select(worn => new AvatarState { State = worn.state, SkinId = worn.skin_id }) },
        };
    }

    /// <summary>The same for who wants to be a friend: where he is stands there, too.</summary>
    public void SetSimpleInfo(FriendInfoData? read)
    {
        SetInfoData(read);
        if (read != null)
            (Status, StatusTime) = ((NotifyType)read.status, read.statustime);
    }
}

/// <summary>Somebody whose account is linked with the player's on a platform.</summary>
[ForScripts]
public sealed class FaceBookFriendInfo : FriendInfo
{
    /// <summary>The address of his picture there.</summary>
    public string PictureUrl { get; init; } = "";
}

/// <summary>A login of a platform on which others may be known to the player. Scripts fill it.</summary>
[ForScripts]
public sealed class FriendInfoFaceBookData
{
    public string os { get; set; } = "";

    public int channelid { get; set; }

    public string openid { get; set; } = "";

    public string token { get; set; } = "";
}

/// <summary>Something that a role wears or holds, and where.</summary>
[ForScripts]
public sealed record EquipWeapon(string? part, string? equip);

[ForScripts]
public sealed record Perk(int perkid, bool state);

[ForScripts]
public sealed record CritterData(string? critter_prefab);

/// <summary>A role as the friend service describes it; the names are the keys on the wire.</summary>
[ForScripts]
public sealed record FriendInfoData
{
    internal const string NoTeam = "0";

    public long role_id { get; init; }

    public string? name { get; init; }

    public uint new_level { get; init; }

    public string? icon_md5 { get; init; }

    public int mod_id { get; init; }

    public int avatarbox { get; init; }

    public int health { get; init; }

    public int sanity { get; init; }

    public int hunger { get; init; }

    public int damage { get; init; }

    public int speed { get; init; }

    public int max_health { get; init; }

    public int max_hunger { get; init; }

    public int max_sanity { get; init; }

    public float attack_speed { get; init; }

    public uint armor { get; init; }

    public string? teamid { get; init; }

    public int isteam { get; init; }

    /// <summary>Of <see cref="NotifyType"/>. Only who wants to be a friend brings this along; of others the service says it beside.</summary>
    public int status { get; init; }

    /// <inheritdoc cref="status"/>
    public long statustime { get; init; }

    public CritterData? critter { get; init; }

    public RoomInfoData? RoomInfo { get; init; }

    public EquipWeapon[]? equip_weapon { get; init; }

    public Perk[]? perks { get; init; }

    public AvatarColorData[]? avatar_color { get; init; }

    public AvatarStateData[]? avatar_state { get; init; }

    internal static FriendInfoData? Parse(ByteString text)
    {
        try
        {
            return text.IsEmpty ? null : JsonSerializer.Deserialize<FriendInfoData>(text.Span);
        }
        catch (JsonException e)
        {
            Log.Warning($"The friend service describes somebody in a way that can't be read: {e.Message}");
            return null;
        }
    }

    [ForScripts]
    public sealed record AvatarColorData(uint part, int R, int G, int B);

    [ForScripts]
    public sealed record AvatarStateData(bool state, int skin_id);
}
