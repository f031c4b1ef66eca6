using Tovrin;

namespace Servers;

/// <summary>How all creatures of one kind look and behave. Lengths are in steps, speeds in hundredths of one a second.</summary>
/// <param name="Prefab">The client draws it by this name.</param>
/// <param name="Speed">At which its feet hold the ground.</param>
sealed record Kind(string Prefab, int Speed)
{
    public const string Idle = "idle_loop";

    /// <summary>The numbers of the grounds it lives on.</summary>
    public short[] Grounds { get; init; } = [];

    /// <summary>The largest number that live together.</summary>
    public int Family { get; init; } = 1;

    /// <summary>How far it goes from its home; 0 only turns on the spot.</summary>
    public float Roams { get; init; }

    /// <summary>How near a player may come before it flees.</summary>
    public float Shy { get; init; }

    public string Flight { get; init; } = "run_loop";

    /// <summary>What it does for a while instead of standing.</summary>
    public string? Pastime { get; init; }

    /// <summary>What it does towards players who come near.</summary>
    public string? Greeting { get; init; }

    /// <summary>Rests by day instead of by night.</summary>
    public bool Nocturnal { get; init; }

    /// <summary>Half its width.</summary>
    public float Room { get; init; } = 0.5f;

    /// <summary>Of somebody who is dressed as players are.</summary>
    public Avatar? Looks { get; init; }

    /// <summary>Across, in hundredths.</summary>
    public int Shadow { get; init; } = 150;

    public static Kind Villager { get; } = new("villager", 170) { Greeting = "wave_loop", Shadow = 200 };

    /// <summary>Somebody with the looks of a player.</summary>
    public static Kind Traveller { get; } = new("halvek", 170)
    {
        Shadow = 200,
        Looks = new Avatar
        {
            ModId = 1,
            Avatarlist = { new AvatarSkin { Part = Hair, Value = 12 }, new AvatarSkin { Part = Body, Value = 73 } },
            Avatarcolor = { new AvatarColor { Part = Hair, R = 170, G = 70, B = 50 } },
        },
    };

    public static Kind Dockhare { get; } = new("dockhare", 210)
    {
        Grounds = [Grass, YellowGrass], Family = 3, Roams = 6, Shy = 3.5f, Pastime = "eat_loop", Shadow = 180,
    };

    public static Kind Bramblehog { get; } = new("bramblehog", 130)
    {
        Grounds = [Forest, Grass], Roams = 7, Shy = 1.5f, Shadow = 330, Room = 0.9f,
    };

    public static Kind Barleytail { get; } = new("barleytail", 120)
    {
        Grounds = [YellowGrass, Grass, Shore], Family = 4, Roams = 4, Shy = 3, Flight = "fly_loop",
        Pastime = "eat_loop", Shadow = 130,
    };

    public static Kind Mossback { get; } = new("mossback", 70)
    {
        Grounds = [Forest, Marsh, Rocks], Roams = 8, Pastime = "eat_loop", Shadow = 600, Room = 1.2f,
    };

    public static Kind Gloombell { get; } = new("gloombell", 90)
    {
        Grounds = [Forest, Marsh], Family = 4, Roams = 4, Shy = 2, Pastime = "spook_loop", Nocturnal = true, Shadow = 150,
    };

    public static IReadOnlyList<Kind> Animals { get; } = [Dockhare, Bramblehog, Barleytail, Mossback, Gloombell];

    const uint Hair = 1;
    const uint Body = 7;

    const short Rocks = 3;
    const short Shore = 4;
    const short Grass = 6;
    const short Forest = 7;
    const short Marsh = 8;
    const short YellowGrass = 112;
}
