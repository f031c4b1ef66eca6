/*
 * Names the tag numbers that code passes to the methods of TagProp and TagKeyProp. Those methods
 * send them through GetIDByID, so the numbers must agree with the IDs in the table of words. All
 * of them are below TransitionFactor, which lets MakeTag2Tag join two without overlap: idle to run
 * is 10002 * 100000 + 10030 = 1000210030, which still fits a uint.
 */
namespace Game;

/// <summary>The ids of tags that the game itself uses, named after the words in animation names, such as "loop" in "idle_loop".</summary>
public partial class TagProp
{
    public const uint tag_dig = 141, tag_hammer = 271;

    /// <summary>
    /// AddOneTag compares tag_loop with the number that GetIDByID returns, so BLoop is only set if
    /// this is the number that the table settles on for its word.
    /// </summary>
    public const uint tag_loop = 10001, tag_idle = 10002;

    /// <summary>
    /// Level n is 10002 + n, so level 10 is 10012.
    /// </summary>
    public const uint tag_level1 = 10003, tag_level2 = 10004, tag_level3 = 10005, tag_level4 = 10006, tag_level5 = 10007,
        tag_level6 = 10008, tag_level7 = 10009, tag_level8 = 10010, tag_level9 = 10011, tag_level10 = 10012;

    public const uint tag_day = 10013, tag_dusk = 10014, tag_night = 10015;

    public const uint tag_spring = 10016, tag_summer = 10017, tag_autumn = 10018, tag_winter = 10019;

    public const uint tag_blown = 10020, tag_fine = 10021, tag_rain = 10022, tag_snow = 10023;

    public const uint tag_down = 10027, tag_up = 10028, tag_side = 10029;

    public const uint tag_stump = 10024, tag_chop = 10025, tag_fallleft = 10026, tag_run = 10030, tag_walk = 10031,
        tag_mine = 10032, tag_collect = 10033, tag_build = 10034, tag_hand = 10035, tag_weapon = 10036, tag_eat = 10037,
        tag_hit = 10038, tag_pst = 10039, tag_pre = 10040, tag_death = 10041, tag_reborn = 10042, tag_sleep = 10043,
        tag_pickup = 10044, tag_hurt = 10045, tag_hungry = 10046, tag_abandom = 10047, tag_reject = 10048, tag_give = 10049,
        tag_wakeup = 10050, tag_ghost = 10051;

    /// <summary>
    /// Numbered idles are 10063 + n, apart from the plain tag_idle.
    /// </summary>
    public const uint tag_idle1 = 10064, tag_idle2 = 10065, tag_idle3 = 10066, tag_idle4 = 10067, tag_idle5 = 10068,
        tag_idle6 = 10069, tag_idle7 = 10070, tag_idle8 = 10071, tag_idle9 = 10072, tag_idle10 = 10073;

    public const uint tag_cook = 10074, tag_place = 10075, tag_light = 10076, tag_open = 10078, tag_close = 10079,
        tag_cooking = 10080, tag_net = 10096, tag_ing = 10097, tag_ed = 10098, tag_wall = 10103, tag_set = 10112;

    /// <summary>
    /// Recipe n is 10080 + n, from 1 to 15; an n of 0 would give tag_cooking.
    /// </summary>
    public const uint tag_recipe1 = 10081, tag_recipe2 = 10082, tag_recipe3 = 10083, tag_recipe4 = 10084, tag_recipe5 = 10085,
        tag_recipe6 = 10086, tag_recipe7 = 10087, tag_recipe8 = 10088, tag_recipe9 = 10089, tag_recipe10 = 10090,
        tag_recipe11 = 10091, tag_recipe12 = 10092, tag_recipe13 = 10093, tag_recipe14 = 10094, tag_recipe15 = 10095;

    /// <summary>
    /// Stages count from 0: stage n is 10104 + n.
    /// </summary>
    public const uint tag_stage0 = 10104, tag_stage1 = 10105, tag_stage2 = 10106, tag_stage3 = 10107, tag_stage4 = 10108;
}
