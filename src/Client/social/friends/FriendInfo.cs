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

/// <summary>Somebody the player knows, or who wants to be known.</summary>
[ForScripts]
public sealed class FriendInfo
{
    public string RoleID { get; init; } = "";

    /// <summary>Where he plays: those of the player's own area can be met.</summary>
    public uint AreaId => FriendsManager.GetAreaIdByUserId(RoleID);

    /// <summary>Nobody who plays, but somebody of the game's own, who can be asked about it.</summary>
    public bool BNpc { get; init; }

    public string Name { get; internal set; } = "";

    public uint Level { get; private set; }

    public string IconMd5 { get; internal set; } = "";

    public int HeadFrame { get; internal set; }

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

    /// <summary>What he wrote then.</summary>
    public string ApplyContent { get; private set; } = "";

    public long Contribution { get; private set; }

    public string GuildName { get; set; } = "";

    internal void SetInvite(FriendInviteState state, long seconds) => (InviteState, InviteTime) = (state, seconds);

    /// <summary>A second has passed.</summary>
    /// <returns>Whether he can be invited again from now on.</returns>
    internal bool CountDown()
    {
        if (InviteTime == 0 || --InviteTime > 0)
            return false;
        InviteState = FriendInviteState.INVITED;
        return true;
    }

    internal void SetData(MemberInfo member)
    {
        (Name, Level, IconMd5, HeadFrame) = (member.Name, member.Level, member.IconMd5, member.Avatarbox);
        (GuildPost, Contribution, Status) = (member.Post, member.Contribution, (NotifyType)member.Stateid);
        (StatusTime, ApplyTime, ApplyContent) = (member.OutTime, member.ApplyTime, member.ApplyReq);
    }

    /// <param name="text">JSON, as the friend service describes roles. None of it can be read: nothing changes.</param>
    internal void SetInfoData(ByteString text)
    {
        if (FriendInfoData.Parse(text) is not { } data)
            return;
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
}

/// <summary>A role as the friend service describes it; the names are the keys on the wire.</summary>
sealed record FriendInfoData(
    long role_id, string? name, uint new_level, string? icon_md5, int mod_id, int avatarbox,
    FriendInfoData.AvatarColorData[]? avatar_color, FriendInfoData.AvatarStateData[]? avatar_state)
{
    public static FriendInfoData? Parse(ByteString text)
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

    public sealed record AvatarColorData(uint part, int R, int G, int B);

    public sealed record AvatarStateData(bool state, int skin_id);
}
