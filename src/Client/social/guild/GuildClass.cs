using Tovrin;

namespace Game;

/// <summary>A guild, as the lobby last described it.</summary>
[ForScripts]
public sealed class GuildClass
{
    public long Id { get; private set; }

    public string GuildName { get; private set; } = "";

    public GuildIconClass GuildIcon { get; } = new();

    public uint Level { get; set; }

    /// <summary>How easily it is drawn when guilds are listed in a new order each time.</summary>
    public int Weights { get; private set; }

    public uint CurPersonNum { get; private set; }

    public uint MaxPersonNum { get; private set; }

    /// <summary>What it says of itself to others.</summary>
    public string Describe { get; private set; } = "";

    /// <summary>What its members are to know.</summary>
    public string Notice { get; private set; } = "";

    public string PresidentName { get; private set; } = "";

    public List<FriendInfo> Members { get; } = [];

    /// <summary>Who wants to join; who has waited longest comes first.</summary>
    public List<FriendInfo> Applys { get; } = [];

    public long Honor { get; private set; }

    /// <summary>Whoever wants to may join.</summary>
    public bool AutoApproval { get; private set; }

    public bool FullLevel { get; private set; }

    /// <summary>How much its members do, each of them.</summary>
    public int ActivityLevel { get; private set; }

    /// <summary>The player has asked to join.</summary>
    public bool Apply { get; set; }

    public uint BanNoticeId { get; private set; }

    /// <summary>The last level whose threshold is reached, in a table where both grow from row to row.</summary>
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

    /// <summary>Who is there comes first, and then the higher post.</summary>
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

    /// <summary>Nothing of the guild is left.</summary>
    public void RecycleGuild()
    {
        SetData(new Guild());
        Apply = false;
    }

    /// <summary>The friend service has said more about somebody.</summary>
    /// <returns>False when he has nothing to do with the guild.</returns>
    public bool UpdateMemberInfo(Server_QueryRoleInfoByUIDRsp answer)
    {
        var known = Members.Concat(Applys).Where(person => person.RoleID == answer.Uid).ToArray();
        foreach (var person in known)
        {
            person.SetInfoData(FriendInfoData.Parse(answer.RoleInfo));
            (person.Status, person.StatusTime) = (answer.Status, answer.StatusTime);
        }
        Members.Sort(MemberComparer);
        return known.Length > 0;
    }

    public long GetContribution(long roleId) => Members.Find(member => member.RoleID == $"{roleId}")?.Contribution ?? 0;

    /// <summary>What the friend service has said of those who are in it already is still true.</summary>
    void Fill(List<FriendInfo> list, IEnumerable<MemberInfo> people)
    {
        FriendInfo[] known = [.. list];
        list.Clear();
        foreach (var person in people)
        {
            var info = Array.Find(known, info => info.RoleID == $"{person.Roleid}") ?? new FriendInfo { RoleID = $"{person.Roleid}" };
            info.SetData(person);
            info.GuildName = GuildName;
            list.Add(info);
        }
    }
}
