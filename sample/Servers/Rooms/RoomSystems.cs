using Tovrin;

namespace Servers;

/// <summary>Creates the systems for each type of room, in the order in which they run.</summary>
static class RoomSystems
{
    public static IEnumerable<RoomSystem> CreateFor(Room room)
    {
        bool inside = room.Type == WorldType.WorldHouse;

        // First, so that players who are sent away can't finish what they have begun.
        if (room.Owner != 0)
            yield return new Hospitality(room);
        var walking = new Walking(room);
        yield return walking;
        var company = new NearbyPlayers(room);
        yield return company;
        yield return new ChatAccess(room);
        yield return new ClientMemory(room);
        yield return new Experience();
        var belongings = new Belongings(room);
        yield return belongings;
        var areas = room.Type == WorldType.WorldHome ? new Areas(room, belongings) : null;
        if (areas != null)
            yield return areas;
        var mail = new MailDelivery(room, belongings);
        yield return new MailAttachments(room, belongings, mail);
        yield return new DailyRewards(room, belongings);
        yield return mail;
        yield return new Dungeons(room, belongings);
        var errands = new Errands(room, belongings);
        yield return errands;
        yield return new GuildHonour(room, errands);
        var achievements = new Achievements(room, belongings, errands);
        yield return achievements;
        yield return new HeadFrames(room, achievements);
        if (room.Type == WorldType.WorldCommon)
        {
            yield return new Matching(room);
            yield return new Places(room, errands);
        }
        var deeds = new Deeds(room, belongings);
        yield return deeds;
        yield return new ItemMoves(room, deeds, belongings);
        var structures = new Structures(room, deeds, belongings, mail);
        yield return structures;
        if (areas != null)
        {
            var building = new Building(room, areas, structures, belongings, errands);
            yield return building;
            yield return new SinglePieces(room, building);
            yield return new Layouts(room, structures, building);
            yield return new Looks(room, structures);
            yield return new HomeLevel(room, structures, belongings);
            yield return new Gates(room, structures);
            yield return new Fields(room, deeds, structures, belongings);
            yield return new Workshops(room, structures, belongings);
            var elf = new Elf(room, deeds, belongings, errands);
            yield return elf;
            var prosperity = new Prosperity(room, structures);
            yield return prosperity;
            var visits = new Visits(room, structures, elf, prosperity);
            yield return visits;
            yield return new Thefts(room, deeds, belongings, visits);
        }
        if (inside)
            yield return new Parlour(room, structures);
        if (inside || areas != null)
            yield return new Doors(room, deeds);
        yield return new Crafting(room, belongings, structures, errands);
        yield return new Boxes(room, belongings);
        yield return new Smithing(room, deeds, belongings, structures);
        yield return new Cooking(room, belongings, structures, errands);
        var hours = room.Terrain == null && !inside ? null : new Hours(room);
        if (inside)
            yield return hours!;
        if (areas != null)
            yield return new HomeSettings(room, hours);
        var climate = hours == null || inside ? null : new Climate(room, hours, structures);
        var vitals = new Vitals(room, walking, deeds, belongings, climate);
        yield return vitals;
        yield return new CharacterStatusUpdates(room, belongings);
        var seats = new Seats(room, deeds, vitals);
        yield return seats;
        yield return new Beds(room, deeds, vitals, seats);
        var teams = new Teams(room, vitals, belongings);
        yield return teams;
        Dwellers life;
        if (room.Type == WorldType.WorldRoguelikeServer)
        {
            var market = new Market(room, deeds, belongings, structures);
            yield return life = new Cellar(room, belongings, structures, market, vitals, mail);
            yield return market;
            yield return new MailBox(room, belongings, structures, mail);
        }
        else
        {
            if (areas == null && !inside)
                yield return new Explored(room, company, teams);
            if (room.Terrain == null || hours == null || climate == null)
                yield break;
            yield return hours;
            yield return new Nature(room, room.Terrain, deeds, belongings);
            yield return new Soundscape(room, hours, room.Terrain, structures);
            if (areas != null)
                yield break;
            yield return life = room.Type == WorldType.WorldNpchome ? new Host(room, structures) : new Inhabitants(room, hours);

            // Before People: clients forget the quest markers on NPCs when they receive the landmarks.
            yield return new Landmarks(room);
            yield return new People(room, life, deeds, errands);
        }
        var buffs = new Buffs(room, vitals, climate);
        yield return buffs;
        if (life is Cellar)
        {
            yield return new Talents(room, structures, buffs);
            yield return new Pets(room, life);
        }
        var fights = new Fights(room, life, deeds, belongings, vitals, buffs, errands, climate);
        yield return fights;
        yield return new Skills(room, belongings, fights, vitals, buffs);
    }
}
