/*
 * Names sounds for SoundManager, whose getEventPathName completes them to full event paths, with
 * or without a leading slash. Play then looks up the path in EventsOfBank and returns null without
 * logging if no bank lists it, so a misspelt name is merely silent.
 */
namespace Game;

/// <summary>Sound events that the client itself plays.</summary>
[ForScripts]
public static class SoundEvent
{
    /// <summary>
    /// Contains "halvek" but none of the words in SoundManager.voices, so the player's chosen voice
    /// doesn't replace it.
    /// </summary>
    public const string EquipUp = "halvek/equip_item";
    public const string EquipDown = "new_QZ/UI/ui_drop_generic";
    public const string EquipGolden = "halvek/equip_item_gold";
    public const string GetNewItem = "HUD/collect_newitem";
    public const string HealthUp = "HUD/health_up";
    public const string HealthDown = "HUD/health_down";
    public const string HungerUp = "HUD/hunger_up";
    public const string HungerDown = "HUD/hunger_down";
    public const string SanityUp = "HUD/sanity_up";
    public const string SanityDown = "HUD/sanity_down";
    /// <summary>
    /// Started sounds are filed under the name as written, so stopping this one without its leading
    /// slash would find nothing.
    /// </summary>
    public const string RoguelikeOpenDoor = "/new_QZ/roguelike/roguelike_door_open";
    public const string RoguelikeCloseDoor = "/new_QZ/roguelike/roguelike_door_close";
    public const string RoguelikeOnTrigger = "/new_QZ/roguelike/roguelike_spawner_trigger";
    public const string RoguelikeChangeRoom = "/new_QZ/roguelike/roguelike_door_change";
    public const string BGMHome = "new_QZ/BGM/BGM_home";
    public const string BGMWorld = "new_QZ/BGM/BGM_world";
    public const string BGMGuideOne = "/new_QZ/BGM/Ragtime_vinyl_mastered";
    public const string BGMGuideTwo = "/new_QZ/BGM/new_bgm_testhouse2";
    public const string BGMGuideThree = "forest/forestAMB";
    public const string BGMCamp = "/new_QZ/BGM/new_bgm_rougelike_home";
    public const string BGMRoguelike = "/new_QZ/BGM/BGM_rougelike_intro";
    public const string BGMRoguelikeBoss = "/new_QZ/BGM/BGM_rougelike_boss";
    public const string BGMRoguelikeFight = "/new_QZ/BGM/BGM_rougelike_fight";
    public const string BGMRoguelikeTrap = "/new_QZ/BGM/new_bgm_rougelike_trap";
    public const string BGMRoguelikeShop = "/new_QZ/BGM/new_bgm_rougelike_shop";
    /// <summary>
    /// SoundInf.MakePriority searches names for this text or WorldInDusk and returns 2; BGMWorld
    /// gets -1.
    /// </summary>
    public const string WorldInDawn = "new_QZ/BGM/BGM_Dawn_world";
    public const string WorldInDusk = "new_QZ/BGM/BGM_Dusk_world";
}
