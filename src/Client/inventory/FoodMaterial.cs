namespace Game;

/// <summary>An amount of one kind of food.</summary>
[ForScripts]
public sealed class FoodMaterial
{
    public int TemplateId { get; set; }

    public int Num { get; set; }
}
