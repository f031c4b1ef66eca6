using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// What never moves, in squares: there may be tens of thousands, and what a player sees of them changes only as he comes to
/// another square.
/// </summary>
sealed class FixedThings
{
    const float SquareSize = 6;

    /// <summary>In squares, farther than any player sees; what has come goes a little later.</summary>
    const int InSight = 6;
    const int Far = 7;

    readonly Dictionary<Square, List<FixedThing>> squares = [];

    /// <summary>Where players are.</summary>
    readonly Dictionary<Player, Square> players = [];

    public void Add(FixedThing thing, double now)
    {
        var square = Square.At(thing.Place);
        if (!squares.TryGetValue(square, out var things))
            squares[square] = things = [];
        things.Add(thing);
        foreach (var (player, at) in players)
        {
            if (square.DistanceTo(at) <= InSight)
                Show(thing, player, now);
        }
    }

    public void Remove(FixedThing thing) => squares[Square.At(thing.Place)].Remove(thing);

    /// <summary>Tells a player what comes into sight, and what leaves it.</summary>
    public void Look(Player player, double now)
    {
        var square = Square.At(player.PlaceAt(now));
        bool known = players.TryGetValue(player, out var before);
        if (known && before == square)
            return;
        players[player] = square;
        if (known)
        {
            foreach (var thing in Around(before, Far).Where(thing => Square.At(thing.Place).DistanceTo(square) > Far))
            {
                if (thing.Viewers.Remove(player))
                    player.Send(ServerMessageID.ServerCreatureDisappear, Room.OutOfSight(thing));
            }
        }
        foreach (var thing in Around(square, InSight))
        {
            if (!thing.Viewers.Contains(player))
                Show(thing, player, now);
        }
    }

    public void Forget(Player player)
    {
        if (!players.Remove(player, out var square))
            return;
        foreach (var thing in Around(square, Far))
            thing.Viewers.Remove(player);
    }

    /// <summary>All that stand near a place.</summary>
    public IEnumerable<FixedThing> Near(Vector2 place) => Around(Square.At(place), 1);

    static void Show(FixedThing thing, Player player, double now)
    {
        thing.Viewers.Add(player);
        thing.Show(player, now);
    }

    IEnumerable<FixedThing> Around(Square middle, int reach)
    {
        for (int x = middle.X - reach; x <= middle.X + reach; x++)
        {
            for (int y = middle.Y - reach; y <= middle.Y + reach; y++)
            {
                if (!squares.TryGetValue(new Square(x, y), out var things))
                    continue;
                foreach (var thing in things)
                    yield return thing;
            }
        }
    }

    readonly record struct Square(int X, int Y)
    {
        public static Square At(Vector2 place) =>
            new((int)MathF.Floor(place.X / SquareSize), (int)MathF.Floor(place.Y / SquareSize));

        public int DistanceTo(Square other) => Math.Max(Math.Abs(X - other.X), Math.Abs(Y - other.Y));
    }
}
