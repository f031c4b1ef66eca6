using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// Static entities in a grid. There can be tens of thousands, and what a player sees of them only changes when the player enters another
/// square.
/// </summary>
sealed class StaticEntityGrid
{
    const float SquareSize = 6;

    /// <summary>
    /// In squares, and farther than players can see. Entities appear at the first distance and disappear beyond the second, so that they
    /// don't flicker on the border.
    /// </summary>
    const int ShowDistance = 6;
    const int HideDistance = 7;

    readonly Dictionary<Square, List<StaticEntity>> squares = [];

    /// <summary>The square in which each player was last.</summary>
    readonly Dictionary<Player, Square> players = [];

    public void Add(StaticEntity entity, double now)
    {
        var square = Square.At(entity.Position);
        if (!squares.TryGetValue(square, out var entities))
            squares[square] = entities = [];
        entities.Add(entity);
        foreach (var (player, at) in players)
        {
            if (square.DistanceTo(at) <= ShowDistance)
                Show(entity, player, now);
        }
    }

    public void Remove(StaticEntity entity) => squares[Square.At(entity.Position)].Remove(entity);

    /// <summary>Sends the player what comes into view, and removes what leaves it.</summary>
    public void UpdateView(Player player, double now)
    {
        var square = Square.At(player.PositionAt(now));
        bool isTracked = players.TryGetValue(player, out var before);
        if (isTracked && before == square)
            return;
        players[player] = square;
        if (isTracked)
        {
            foreach (var entity in Around(before, HideDistance).Where(entity => Square.At(entity.Position).DistanceTo(square) > HideDistance))
            {
                if (entity.Viewers.Remove(player))
                    player.Send(ServerMessageID.ServerCreatureDisappear, Room.LeavesView(entity));
            }
        }
        foreach (var entity in Around(square, ShowDistance))
        {
            if (!entity.Viewers.Contains(player))
                Show(entity, player, now);
        }
    }

    public void RemoveViewer(Player player)
    {
        if (!players.Remove(player, out var square))
            return;
        foreach (var entity in Around(square, HideDistance))
            entity.Viewers.Remove(player);
    }

    /// <summary>Everything in this and the surrounding squares.</summary>
    public IEnumerable<StaticEntity> Near(Vector2 position) => Around(Square.At(position), 1);

    static void Show(StaticEntity entity, Player player, double now)
    {
        entity.Viewers.Add(player);
        entity.Show(player, now);
    }

    IEnumerable<StaticEntity> Around(Square middle, int reach)
    {
        for (int x = middle.X - reach; x <= middle.X + reach; x++)
        {
            for (int y = middle.Y - reach; y <= middle.Y + reach; y++)
            {
                if (!squares.TryGetValue(new Square(x, y), out var entities))
                    continue;
                foreach (var entity in entities)
                    yield return entity;
            }
        }
    }

    readonly record struct Square(int X, int Y)
    {
        public static Square At(Vector2 position) =>
            new((int)MathF.Floor(position.X / SquareSize), (int)MathF.Floor(position.Y / SquareSize));

        public int DistanceTo(Square other) => Math.Max(Math.Abs(X - other.X), Math.Abs(Y - other.Y));
    }
}
