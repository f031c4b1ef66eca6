namespace Packer.Rules;

/// <summary>What clients need to know about an item. The other fields are only for the servers.</summary>
/// <param name="Icon">By default, it has the same name.</param>
/// <param name="Tab">Its page in the bag; empty if it is only on the page with everything.</param>
/// <param name="NameText">The number of the text with its name, for items that belong to the account.</param>
sealed record Item(
    int Id, string? Icon = null, string Tab = "", int NameText = 0, Meal? Meal = null, Craft? Craft = null, Dish? Cook = null,
    Dictionary<string, int>[]? Holds = null, string Grows = "", bool IsShared = false, bool IsChosen = false, string Skill = "",
    float Reach = 0, string Shoots = "", int Stack = 1, int Damage = 0, int Guard = 0);

sealed record Meal(int Hunger = 0, int Health = 0, int Mind = 0);

/// <summary>How to craft something.</summary>
/// <param name="Id">Structures have an id of their own in the client's table of items.</param>
/// <param name="Icon">The image of a structure.</param>
/// <param name="Tab">Its page in the crafting window. By default, the same one as in the bag.</param>
/// <param name="Order">Its place on that page. By default, it is the last.</param>
/// <param name="Needs">For structures, the materials are beside this instead.</param>
sealed record Craft(
    int Id = 0, string? Icon = null, string? Tab = null, int Order = 1000, int Science = 0, int Makes = 1,
    Dictionary<string, int>? Needs = null);

/// <param name="In">The structure that makes it.</param>
sealed record Dish(int Seconds, Dictionary<string, int> Needs, string In = "pot");
