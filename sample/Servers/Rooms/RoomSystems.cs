/*
 * Builds the list of systems that gives a room its behaviour, choosing them by the room's type,
 * owner and terrain. The Room constructor calls it once and then starts the systems in list order;
 * ticks, arrivals and departures run through the list in that same order. Systems get the earlier
 * ones they depend on through their constructors, so a system can only be moved to a place after
 * everything it is given. Some kinds of room return early with a shorter list, so whatever all
 * rooms need has to be added before the first return.
 */
using Tovrin;

namespace Servers;

/// <summary>Creates the systems for each type of room, in the order in which they run.</summary>
static class RoomSystems
{
    /// <summary>
    /// Type and Terrain must already be set on the room, because they are read only here. Changing
    /// them later doesn't add or remove systems.
    /// </summary>
    public static List<RoomSystem> CreateFor(Room room)
    {
        List<RoomSystem> systems = [];
        bool isHouseInterior = room.Type == WorldType.WorldHouse;

        // First, so that unwelcome guests are moved away before they can complete an action.
        if (room.Owner != 0)
            Add(new VisitorAccess(room));
        var movement = Add(new PlayerMovement(room));
        var nearbyPlayers = Add(new NearbyPlayers(room));
        Add(new ChatAccess(room));
        Add(new ClientSettings(room));
        Add(new Experience());
        var inventory = Add(new Inventory(room));
        // Not null only in homes, so the checks of areas further down also serve as the test for a
        // home.
        var areas = room.Type == WorldType.WorldHome ? Add(new Areas(room, inventory)) : null;
        var mail = Add(new MailDelivery(room, inventory));
        Add(new MailAttachments(room, inventory));
        Add(new DailyRewards(room, inventory));
        var dungeons = Add(new Dungeons(room, inventory));
        var quests = Add(new Quests(room, inventory));
        Add(new GuildHonour(room, quests));
        var achievements = Add(new Achievements(room, inventory, quests));
        Add(new HeadFrames(room, achievements));
        if (room.Type == WorldType.WorldCommon)
        {
            Add(new Matchmaking(room));
            Add(new QuestPlaces(room, quests));
        }
        var actions = Add(new PlayerActions(room, inventory));
        Add(new ItemMoves(room, actions, inventory));
        var structures = Add(new Structures(room, actions, inventory, mail));
        if (areas != null)
        {
            var building = Add(new Building(room, movement, areas, structures, inventory, quests));
            Add(new Layouts(room, movement, structures, building));
            Add(new StructureSkins(room, structures));
            Add(new HomeLevel(room, structures, inventory));
            Add(new Gates(room, structures));
            Add(new Farming(room, actions, structures, inventory));
            Add(new StructureUpgrades(room, structures, inventory));
            var elf = Add(new Elf(room, actions, inventory, quests));
            var prosperity = Add(new Prosperity(room, structures));
            var visits = Add(new Visits(room, structures, elf, prosperity));
            Add(new Thefts(room, actions, inventory, visits));
        }
        if (isHouseInterior)
            Add(new HouseInterior(room, structures));
        if (isHouseInterior || areas != null)
            Add(new Doors(room, actions));
        Add(new Crafting(room, movement, inventory, structures, quests));
        Add(new LootBoxes(room, inventory));
        Add(new GearUpgrades(room, actions, inventory, structures));
        Add(new Cooking(room, inventory, structures, quests));
        // Null only without terrain outside a house interior. An interior gets this system even
        // when it has no terrain.
        var dayAndWeather = room.Terrain == null && !isHouseInterior ? null : Add(new DayAndWeather(room));
        if (areas != null)
            Add(new HomeSettings(room, dayAndWeather));
        // Not passed to Add, so the room itself never calls it; it works only through the systems
        // that receive it. Null in interiors and wherever there is no terrain, which Vitals has to
        // accept.
        var temperature = dayAndWeather == null || isHouseInterior ? null : new Temperature(room, dayAndWeather, structures);
        var vitals = Add(new Vitals(room, movement, actions, inventory, temperature));
        Add(new CharacterStatusUpdates(room, inventory));
        var seats = Add(new Seats(room, actions, vitals));
        Add(new Beds(room, actions, vitals, seats));
        Add(new Teams(room, vitals, inventory));
        Creatures creatures;
        if (room.Type == WorldType.WorldRoguelikeServer)
        {
            var shop = Add(new Shop(room, actions, inventory, structures));
            var contents = Add(new DungeonRoomContents(room, inventory, structures, shop, mail));
            var results = Add(new DungeonResults(room, dungeons, inventory, contents));
            var run = Add(new DungeonRun(room, contents, results, vitals));
            Add(new DungeonExits(room, run, structures));
            // The dungeon's contents take the role of the creatures for the shared code below.
            creatures = contents;
            Add(new MailBox(room, inventory, structures, mail));
        }
        else
        {
            if (areas == null && !isHouseInterior)
                Add(new MapExploration(room, nearbyPlayers));
            // Interiors end here even if they have terrain, because their temperature is null.
            // Other rooms outside dungeons end here if they have no terrain.
            if (room.Terrain == null || dayAndWeather == null || temperature == null)
                return systems;
            Add(new ResourceNodes(room, room.Terrain, actions, inventory));
            Add(new Soundscape(room, dayAndWeather, room.Terrain, structures));
            // Homes with terrain end here, so they get resource nodes and sounds, but no
            // creatures, buffs, combat or skills.
            if (areas != null)
                return systems;
            // The type argument lets both branches convert to Creatures.
            creatures = Add<Creatures>(room.Type == WorldType.WorldNpchome ? new NpcHome(room, structures) : new Wildlife(room, dayAndWeather));

            // Before NpcDialogue: clients forget the quest markers on NPCs when they receive the landmarks.
            Add(new Landmarks(room));
            Add(new NpcDialogue(room, creatures, actions, quests, dayAndWeather));
        }
        // Dungeons skip the null checks above, so temperature can still be null here and in
        // Combat.
        var buffs = Add(new Buffs(room, vitals, temperature));
        if (creatures is DungeonRoomContents)
        {
            Add(new Talents(room, structures, buffs));
            Add(new Pets(room, creatures));
        }
        var combat = Add(new Combat(room, creatures, actions, inventory, vitals, buffs, quests, temperature));
        Add(new Skills(room, inventory, combat, vitals, buffs));
        return systems;

        // Appends the system, which fixes its turn, and returns it with its own type so that later
        // constructors can take it.
        T Add<T>(T system) where T : RoomSystem
        {
            systems.Add(system);
            return system;
        }
    }
}
