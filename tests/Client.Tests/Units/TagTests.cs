using PallixResource;
using Tovrin;

namespace Game.Tests;

/// <summary>Tags choose the animation that fits the situation.</summary>
public sealed class TagTests
{
    [Fact]
    public void MostSpecificAnimation_IsChosen() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var tags = DBManager.Getinstance().GetResaction_trans_animList();

        // "night" has two ids. The last one is its main id, which replaces the other.
        const int Chop = 7;
        const int Night = 1;
        const int MainNight = 10015;
        foreach (var (id, word) in new[]
            { (Night, "night"), (10013, "day"), (MainNight, "night"), (Chop, "chop"), (8, "side"), (10001, "loop") })
            tags.dictTable[(long)id] = new Resaction_trans_anim { ID = id, AnimTag = word };
        tags.FormatData();

        var key = TagKeyProp.New(null);
        new WeatherData { BWind = true, DayType = day_night_type.Night, SeasonType = season_type.Winter, WeatherType = WeatherData.WeatherTypeE.snow }
            .CollectTag(key);
        // The tags of wind, night, winter and snow.
        Assert.Equal([10020u, 10015, 10019, 10023], key.TagStrLst);
        key.AddMainTag(Chop);

        var best = Of("idle");
        foreach (string name in new[] { "Chop_day.anim", "side_night", "chop_night_side.anim", "chop/night", "night,chop", "chop" })
        {
            var candidate = Of(name);
            if (candidate.CompareWithTag(best, key))
                best = candidate;
        }
        Assert.Equal(["chop/night", "night,chop"], key.TargetList);

        // The id of a transition is 100,000 times the first tag plus the second one.
        var transition = Of("chop-to-side_loop.anim");
        Assert.Equal((true, "_700008_10001"), (transition.BLoop, transition.Key.ToString()));

        // An "only" tag removes the other tags and prevents new ones.
        transition.AddOnlyTag(Night);
        transition.AddTag(Chop);
        Assert.Equal(
            (0, true, "_700008_10001_Only10015"),
            (transition.TagStrLst.Count, transition.BHaveOnlyTag(MainNight), transition.Key.ToString()));
        key.DebugTagKeyPropMsg();
        Assert.Equal(["chop"], key.prop.MainTagLst);

        static TagProp Of(string name)
        {
            var created = TagProp.New(name);
            created.AddTagFromString(name);
            return created;
        }
    });
}
