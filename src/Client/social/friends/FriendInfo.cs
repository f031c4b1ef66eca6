using System.Text.Json;
using Engine;
using Google.Protobuf;
using Tovrin;

namespace Game;

/// <summary>The state of the player's invitation to a friend.</summary>
[ForScripts]
public enum FriendInviteState
{
    /// <summary>There is no invitation, so the friend can be invited.</summary>
    INVITED,

    WAITING,
    ENTERING,
    ENTERED,

    /// <summary>The friend has declined.</summary>
    INFUSED,

    /// <summary>The friend accepts no invitations for a while.</summary>
    BLOCKED,
}

/// <summary>Where the players became friends.</summary>
[ForScripts]
public enum FriendTypeEnum
{
    PLAYER,

    /// <summary>A friend on the social network that the player's account is linked with.</summary>
    FACEBOOK,
}

/// <summary>Where a player is. The protocol only numbers these places.</summary>
public static class FriendPlace
{
    /// <summary>The service hasn't sent the player's details yet.</summary>
    public const NotifyType Unknown = NotifyType.FriendNone;
    public const NotifyType Offline = NotifyType.FriendChangeScene1;
    /// <summary>A world of its own for a chapter of a story, with one player as the host.</summary>
    public const NotifyType PersonalWorld = NotifyType.FriendChangeScene2;
    public const NotifyType Valley = NotifyType.FriendChangeScene3;
    /// <summary>The room of the local player, who has invited them.</summary>
    public const NotifyType InvitersRoom = NotifyType.FriendChangeScene26;
}

/// <summary>Another player: a friend, a contact, a guild member, or an applicant.</summary>
[ForScripts]
public class FriendInfo
{
    /// <summary>The latest details from the friend service.</summary>
    FriendInfoData data = new() { teamid = FriendInfoData.NoTeam };

    public string RoleID { get; init; } = "";

    /// <summary>The server area. Only players of the same area can meet.</summary>
    public uint AreaId => FriendsManager.GetAreaIdByUserId(RoleID);

    /// <summary>An NPC in the friends list who answers questions about the game.</summary>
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

    /// <summary>The friend's current world; null if the service doesn't report it.</summary>
    public RoomInfoData? RoomInfo => data.RoomInfo;

    public string TeamId => data.teamid ?? "";

    /// <summary>1 if the friend is in a team.</summary>
    public int IsTeam => data.teamid == FriendInfoData.NoTeam ? 0 : 1;

    /// <summary>How often the friend has declined. Set by scripts.</summary>
    public int BeRefusedFrequency { get; set; }

    /// <summary>Seconds until a friend who has declined can be invited again. Set by scripts.</summary>
    public int BeRefusedTime { get; set; }

    public Role_Base_Info AvatarInfo { get; private set; } = new();

    /// <summary>Where the friend is, or whether they are offline.</summary>
    public NotifyType Status { get; private set; }

    /// <summary>When <see cref="Status"/> changed, in seconds since 1970.</summary>
    public long StatusTime { get; set; }

    public FriendInviteState InviteState { get; private set; }

    /// <summary>Seconds until <see cref="InviteState"/> returns to <see cref="FriendInviteState.INVITED"/>.</summary>
    public long InviteTime { get; private set; }

    /// <summary>
    /// When the player was blocked or has applied, in seconds since 1970. The service identifies applications by this time. Chat partners
    /// and team members have a rank instead: the latest one has the highest.
    /// </summary>
    public ulong Time { get; set; }

    /// <summary>Only set for members of the player's guild and for applicants, like the next three properties.</summary>
    public GuildPost GuildPost { get; private set; }

    /// <summary>In seconds since 1970.</summary>
    public long ApplyTime { get; private set; }

    /// <summary>The text of the application; a space if it is empty.</summary>
    public string ApplyContent { get; private set; } = "";

    public long Contribution { get; private set; }

    public string GuildName { get; set; } = "";

    internal void SetInvite(FriendInviteState state, long seconds) => (InviteState, InviteTime) = (state, seconds);

    /// <summary>Sets <see cref="Status"/>. If it changes, this can also end an accepted invitation.</summary>
    public void SetStatus(NotifyType status)
    {
        if (status != Status)
            OnEntered(status);
    }

    /// <summary>The friend has entered a room, whose status may be the same as that of the previous one.</summary>
    internal void OnEntered(NotifyType status)
    {
        Status = status;
        if (InviteState is not (FriendInviteState.ENTERING or FriendInviteState.ENTERED))
            return;
        if (status != FriendPlace.InvitersRoom)
            InviteState = FriendInviteState.INVITED;
        else if (InviteState == FriendInviteState.ENTERING)
            SetInvite(FriendInviteState.ENTERED, 0);
    }

    /// <summary>Copies the details and the status of the same player from another list.</summary>
    public void SetInfo(FriendInfo other)
    {
        if (other == this)
            return;
        SetInfoData(other.data);
        SetStatus(other.Status);
        StatusTime = other.StatusTime;
    }

    /// <summary>Called once a second.</summary>
    /// <returns>Whether the friend can be invited again from now on.</returns>
    internal bool CountDown()
    {
        bool isOver = BeRefusedTime > 0 && --BeRefusedTime == 0;
        if (isOver)
            BeRefusedFrequency = 0;
        if (InviteTime <= 0 || --InviteTime > 0)
            return isOver;
        InviteState = FriendInviteState.INVITED;
        return true;
    }

    /// <summary>Doesn't set <see cref="Status"/>: only the friend service knows who is online.</summary>
    internal void SetData(MemberInfo member)
    {
        (Name, Level, IconMd5, HeadFrame) = (member.Name, member.Level, member.IconMd5, member.Avatarbox);
        (GuildPost, Contribution) = (member.Post, member.Contribution);
        (ApplyTime, ApplyContent) = (member.ApplyTime, member.ApplyReq.Length > 0 ? member.ApplyReq : " ");
    }

    /// <param name="details">Null changes nothing.</param>
    public void SetInfoData(FriendInfoData? details)
    {
        if (details == null)
            return;
        data = details;
        (Name, Level, IconMd5, HeadFrame) = (data.name ?? "", data.new_level, data.icon_md5 ?? "", data.avatarbox);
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

    /// <summary>Also sets the status, which only the details of applicants include.</summary>
    public void SetSimpleInfo(FriendInfoData? details)
    {
        SetInfoData(details);
        if (details == null)
            return;
        SetStatus((NotifyType)details.status);
        StatusTime = details.statustime;
    }
}

/// <summary>A friend on the social network that the player's account is linked with.</summary>
[ForScripts]
public sealed class FaceBookFriendInfo : FriendInfo
{
    /// <summary>The address of their picture on that network.</summary>
    public string PictureUrl { get; init; } = "";
}

/// <summary>A login on a social network. Scripts fill it.</summary>
[ForScripts]
public sealed class FriendInfoFaceBookData
{
    public string os { get; set; } = "";

    public int channelid { get; set; }

    public string openid { get; set; } = "";

    public string token { get; set; } = "";
}

/// <summary>An item that a character wears or holds.</summary>
[ForScripts]
public sealed record EquipWeapon(string? part, string? equip);

[ForScripts]
public sealed record Perk(int perkid, bool state);

[ForScripts]
public sealed record CritterData(string? critter_prefab);

/// <summary>A character's details from the friend service. The names are the keys of its JSON.</summary>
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

    /// <summary>A <see cref="NotifyType"/>. Only set for applicants. Messages about friends contain it outside these details.</summary>
    public int status { get; init; }

    /// <inheritdoc cref="status"/>
    public long statustime { get; init; }

    public CritterData? critter { get; init; }

    public RoomInfoData? RoomInfo { get; init; }

    public EquipWeapon[]? equip_weapon { get; init => field = WithoutNulls(value); }

    public Perk[]? perks { get; init => field = WithoutNulls(value); }

    public AvatarColorData[]? avatar_color { get; init => field = WithoutNulls(value); }

    public AvatarStateData[]? avatar_state { get; init => field = WithoutNulls(value); }

    internal static T[]? WithoutNulls<T>(T[]? list) where T : class => list?.Where(static item => item != null).ToArray();

    internal static FriendInfoData? Parse(ByteString text)
    {
        try
        {
            return text.IsEmpty ? null : JsonSerializer.Deserialize<FriendInfoData>(text.Span);
        }
        catch (JsonException e)
        {
            Log.Warning($"The friend service sent invalid character details: {e.Message}");
            return null;
        }
    }

    [ForScripts]
    public sealed record AvatarColorData(uint part, int R, int G, int B);

    [ForScripts]
    public sealed record AvatarStateData(bool state, int skin_id);
}
