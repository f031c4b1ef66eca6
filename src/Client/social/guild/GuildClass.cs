using Tovrin;

namespace Game;

/// <summary>A guild, as of the lobby's latest message.</summary>
[ForScripts]
public sealed class GuildClass
{
    public long Id { get; private set; }

    public string GuildName { get; private set; } = "";

    public GuildIconClass GuildIcon { get; } = new();

    public uint Level { get; set; }

    /// <summary>The guild's weight in the random order of the list.</summary>
    public int Weights { get; private set; }

    public uint CurPersonNum { get; private set; }

    public uint MaxPersonNum { get; private set; }

    /// <summary>The description for other players.</summary>
    public string Describe { get; private set; } = "";

    /// <summary>The notice for members.</summary>
    public string Notice { get; private set; } = "";

    public string PresidentName { get; private set; } = "";

    public List<FriendInfo> Members { get; } = [];

    /// <summary>Open applications. The oldest comes first.</summary>
    public List<FriendInfo> Applys { get; } = [];

    public long Honor { get; private set; }

    /// <summary>Whether players can join without approval.</summary>
    public bool AutoApproval { get; private set; }

    /// <summary>Whether the guild has the highest level.</summary>
    public bool FullLevel { get; private set; }

    /// <summary>Based on the average activity of the members.</summary>
    public int ActivityLevel { get; private set; }

    /// <summary>Whether the player has applied.</summary>
    public bool Apply { get; set; }

    public uint BanNoticeId { get; private set; }

    /// <summary>The highest activity level whose threshold is reached.</summary>
    /// <param name="perActRange">The guild's average activity per member.</param>
    public static int GetActRank(long perActRange)
    {
        int rank = 0;
        foreach (var row in DBManager.Getinstance().GetResClanActRankList().Rows)
        {
            if (perActRange < row.PerActRange)
                return row.ActivityLevel - 1;
            rank = Math.Max(rank, row.ActivityLevel);
        }
        return rank;
    }

    /// <summary>Members who are online come first, then those of higher rank.</summary>
    public static int MemberComparer(FriendInfo a, FriendInfo b)
    {
        int order = FriendsManager.IsOnline(b.Status).CompareTo(FriendsManager.IsOnline(a.Status));
        return order != 0 ? order : a.GuildPost.CompareTo(b.GuildPost);
    }

    public static int ApplyComparer(FriendInfo a, FriendInfo b) => a.ApplyTime.CompareTo(b.ApplyTime);

    public void SetData(Guild guild)
    {
        if (guild.Icon is { } icon)
            GuildIcon.SetData(icon.Image, icon.Color, icon.Baseframe);
        else
            GuildIcon.Recycle();
        var members = guild.Members ?? new GuildMembers();
        (Id, GuildName, Level) = (guild.Guildid, guild.Guildname, guild.Level);
        (Describe, Notice, BanNoticeId) = (guild.Slogan, guild.Notice, guild.Banlocalid);
        (CurPersonNum, MaxPersonNum) = (members.Curnumber, members.Maxnumber);
        (Honor, AutoApproval, FullLevel) = (guild.Guildhonor, guild.Autoapproval, guild.Fulllevel);
        ActivityLevel = CurPersonNum == 0 ? 0 : GetActRank(guild.Activity / CurPersonNum);
        Weights = DBManager.Getinstance().GetResClanSetting(guild.Level)?.Weight ?? 0;
        Fill(Members, members.Members);
        Members.Sort(MemberComparer);
        Fill(Applys, guild.Apply?.Player ?? []);
        Applys.Sort(ApplyComparer);
        PresidentName = members.Members.FirstOrDefault(member => member.Roleid == guild.President)?.Name ?? "";
    }

    /// <summary>Clears all values.</summary>
    public void RecycleGuild()
    {
        SetData(new Guild());
        Apply = false;
    }

    /// <summary>Updates a member or applicant with details from the friend service.</summary>
    /// <returns>False if the player is neither.</returns>
    public bool UpdateMemberInfo(Server_QueryRoleInfoByUIDRsp response)
    {
        var people = Members.Concat(Applys).Where(person => person.RoleID == response.Uid).ToArray();
        foreach (var person in people)
        {
            person.SetInfoData(FriendInfoData.Parse(response.RoleInfo));
            person.SetStatus(response.Status);
            person.StatusTime = response.StatusTime;
        }
        Members.Sort(MemberComparer);
        return people.Length > 0;
    }

    public long GetContribution(long roleId) => Members.Find(member => member.RoleID == $"{roleId}")?.Contribution ?? 0;

    /// <summary>Reuses existing records, because they have details from the friend service.</summary>
    void Fill(List<FriendInfo> list, IEnumerable<MemberInfo> members)
    {
        FriendInfo[] oldMembers = [.. list];
        list.Clear();
        foreach (var person in members)
        {
            var info = Array.Find(oldMembers, info => info.RoleID == $"{person.Roleid}") ?? new FriendInfo { RoleID = $"{person.Roleid}" };
            info.SetData(person);
            info.GuildName = GuildName;
            list.Add(info);
        }
    }
}
