using Tovrin;

namespace Servers;

/// <summary>Creates the systems for each type of room, in the order in which they run.</summary>
static class RoomSystems
{
    public static IEnumerable<RoomSystem> CreateFor(Room room)
    {
        bool inside = room.Type == WorldType.WorldHouse;

        // First, so that unwelcome guests are moved away before they can complete an action.
        if (room.Owner != 0)
            yield return new VisitorAccess(room);
        var movement = new PlayerMovement(room);
        yield return movement;
        var nearbyPlayers = new NearbyPlayers(room);
        yield return nearbyPlayers;
        yield return new ChatAccess(room);
        yield return new ClientSettings(room);
        yield return new Experience();
        var inventory = new Inventory(room);
        yield return inventory;
        var areas = room.Type == WorldType.WorldHome ? new Areas(room, inventory) : null;
        if (areas != null)
            yield return areas;
        var mail = new MailDelivery(room, inventory);
        yield return new MailAttachments(room, inventory);
        yield return new DailyRewards(room, inventory);
        yield return mail;
        var dungeons = new Dungeons(room, inventory);
        yield return dungeons;
        var quests = new Quests(room, inventory);
        yield return quests;
        yield return new GuildHonour(room, quests);
        var achievements = new Achievements(room, inventory, quests);
        yield return achievements;
        yield return new HeadFrames(room, achievements);
        if (room.Type == WorldType.WorldCommon)
        {
            yield return new Matchmaking(room);
            yield return new QuestPlaces(room, quests);
        }
        var actions = new PlayerActions(room, inventory);
        yield return actions;
        yield return new ItemMoves(room, actions, inventory);
        var structures = new Structures(room, actions, inventory, mail);
        yield return structures;
        if (areas != null)
        {
            var building = new Building(room, areas, structures, inventory, quests);
            yield return building;
            yield return new Layouts(room, structures, building);
            yield return new StructureSkins(room, structures);
            yield return new HomeLevel(room, structures, inventory);
            yield return new Gates(room, structures);
            yield return new Farming(room, actions, structures, inventory);
            yield return new StructureUpgrades(room, structures, inventory);
            var elf = new Elf(room, actions, inventory, quests);
            yield return elf;
            var prosperity = new Prosperity(room, structures);
            yield return prosperity;
            var visits = new Visits(room, structures, elf, prosperity);
            yield return visits;
            yield return new Thefts(room, actions, inventory, visits);
        }
        if (inside)
            yield return new HouseInterior(room, structures);
        if (inside || areas != null)
            yield return new Doors(room, actions);
        yield return new Crafting(room, inventory, structures, quests);
        yield return new LootBoxes(room, inventory);
        yield return new GearUpgrades(room, actions, inventory, structures);
        yield return new Cooking(room, inventory, structures, quests);
        var dayAndWeather = room.Terrain == null && !inside ? null : new DayAndWeather(room);
        if (inside)
            yield return dayAndWeather!;
        if (areas != null)
            yield return new HomeSettings(room, dayAndWeather);
        var temperature = dayAndWeather == null || inside ? null : new Temperature(room, dayAndWeather, structures);
        var vitals = new Vitals(room, movement, actions, inventory, temperature);
        yield return vitals;
        yield return new CharacterStatusUpdates(room, inventory);
        var seats = new Seats(room, actions, vitals);
        yield return seats;
        yield return new Beds(room, actions, vitals, seats);
        var teams = new Teams(room, vitals, inventory);
        yield return teams;
        Creatures creatures;
        if (room.Type == WorldType.WorldRoguelikeServer)
        {
            var shop = new Shop(room, actions, inventory, structures);
            yield return creatures = new DungeonRun(room, dungeons, inventory, structures, shop, vitals, mail);
            yield return shop;
            yield return new MailBox(room, inventory, structures, mail);
        }
        else
        {
            if (areas == null && !inside)
                yield return new MapExploration(room, nearbyPlayers, teams);
            if (room.Terrain == null || dayAndWeather == null || temperature == null)
                yield break;
            yield return dayAndWeather;
            yield return new ResourceNodes(room, room.Terrain, actions, inventory);
            yield return new Soundscape(room, dayAndWeather, room.Terrain, structures);
            if (areas != null)
                yield break;
            yield return creatures = room.Type == WorldType.WorldNpchome ? new NpcHome(room, structures) : new Wildlife(room, dayAndWeather);

            // Before NpcDialogue: clients forget the quest markers on NPCs when they receive the landmarks.
            yield return new Landmarks(room);
            yield return new NpcDialogue(room, creatures, actions, quests);
        }
        var buffs = new Buffs(room, vitals, temperature);
        yield return buffs;
        if (creatures is DungeonRun)
        {
            yield return new Talents(room, structures, buffs);
            yield return new Pets(room, creatures);
        }
        var combat = new Combat(room, creatures, actions, inventory, vitals, buffs, quests, temperature);
        yield return combat;
        yield return new Skills(room, inventory, combat, vitals, buffs);
    }
}
