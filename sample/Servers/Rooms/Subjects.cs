/*
 * Builds the subjects of a room and hands them out one at a time. Later subjects get earlier ones
 * through their constructors, so the order of the lines follows these dependencies: Belongings
 * comes before Deeds, and both before Structures. As an iterator, it constructs a subject only
 * when the caller asks for the next one.
 */
namespace Servers;

/// <summary>All that goes on in rooms: each subject has a folder, and a line here.</summary>
static class Subjects
{
    public static IEnumerable<Subject> In(Room room)
    {
        yield return new Walking(room);
        yield return new Company(room);
        yield return new Explored(room);
        var belongings = new Belongings(room);
        yield return belongings;
        yield return new Errands(belongings);
        var deeds = new Deeds(room, belongings);
        yield return deeds;
        yield return new Handling(room, deeds, belongings);
        var structures = new Structures(room, deeds, belongings);
        yield return structures;
        yield return new Crafting(room, belongings, structures);
        yield return new Cooking(room, belongings, structures);
        // A room without land ends the sequence here, so it gets no nature, hours, inhabitants or
        // soundscape.
        if (room.Land == null)
            yield break;
        yield return new Nature(room, room.Land, deeds, belongings);
        var hours = new Hours(room);
        yield return hours;
        yield return new Inhabitants(room, hours, room.Land);
        yield return new Soundscape(room, hours, room.Land);
    }
}
