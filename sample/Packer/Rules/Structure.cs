namespace Packer.Rules;

/// <summary>What clients need to know about a structure. The other fields are only for the servers.</summary>
/// <param name="Id">0 if it can't be built at home.</param>
/// <param name="Tab">Its page in the window for building.</param>
/// <param name="Icon">Its image in that window, from "ui/Build/package.json". By default, it has the same name.</param>
/// <param name="UsedFrom">Where players stand to use it, relative to its middle: to the right, and away from the camera.</param>
/// <param name="Looks">The figures that players can choose, with their ids in the client's table.</param>
sealed record Structure(
    int Id = 0, string Tab = "things", string? Icon = null, string? Figure = null, Dictionary<string, int>? Needs = null, int Space = 0,
    int Level = 0, int Lesson = 0, string Next = "", Dictionary<string, int>? Price = null, Craft? Craft = null, float[]? UsedFrom = null,
    Dictionary<string, int>? Looks = null, string[]? Actions = null, Yield? Yield = null, int Seats = 0, bool ForGuests = false);

/// <param name="Goods">The first one is the main product.</param>
/// <param name="Once">Whether it is a plant, which is gone after the harvest.</param>
sealed record Yield(Dictionary<string, int> Goods, bool Once = false);

/// <param name="Figure">The drawing of its preview. By default, it has the same name.</param>
sealed record Floor(int Id, Dictionary<string, int> Needs, string? Figure = null);
