using System.Numerics;

namespace Packer.Figures;

/// <summary>The positions of all parts of a figure in a frame.</summary>
sealed class FigurePose(Figure figure, Motion motion, string view, int frame)
{
    readonly Dictionary<string, Placed> places = [];

    public string View => view;

    public IReadOnlyList<PartText> Parts { get; } = figure.Parts(view);

    public Placed Of(PartText part)
    {
        var place = Find(part.Part);
        var pose = place.Pose;
        pose = pose with
        {
            Turn = pose.Turn + part.Turn,
            ScaleX = pose.ScaleX * part.Scale.X,
            ScaleY = pose.ScaleY * part.Scale.Y,
        };
        return place with { Pose = pose };
    }

    /// <summary>A part inherits the position and rotation of its parent, but not the scale.</summary>
    Placed Find(string name)
    {
        if (places.TryGetValue(name, out var known))
            return known;
        var own = motion.PoseOf(name, view, frame);
        if (name == "root")
            return places[name] = new Placed(Vector2.Zero, new Vector2(own.X, own.Y), own);
        var part = Parts.FirstOrDefault(part => part.Part == name)
            ?? throw figure.File.Error($"The view \"{view}\" has no part \"{name}\"", name);
        var parent = Find(part.On);
        var offset = (part.At - parent.Home) * new Vector2(parent.Pose.ScaleX, parent.Pose.ScaleY) + new Vector2(own.X, own.Y);
        var turned = Vector2.Transform(offset, Matrix3x2.CreateRotation(float.DegreesToRadians(parent.Pose.Turn)));
        return places[name] = new Placed(part.At, parent.Pivot + turned, own with { Turn = own.Turn + parent.Pose.Turn });
    }
}

/// <summary>A part at its position.</summary>
/// <param name="Home">The pivot without animation.</param>
/// <param name="Pivot">The animated pivot.</param>
readonly record struct Placed(Vector2 Home, Vector2 Pivot, Pose Pose)
{
    public string? Picture => Pose.Picture;

    /// <summary>Converts coordinates of the drawing to those of the figure.</summary>
    public Matrix3x2 Matrix =>
        Matrix3x2.CreateScale(Pose.ScaleX, Pose.ScaleY)
        * Matrix3x2.CreateRotation(float.DegreesToRadians(Pose.Turn))
        * Matrix3x2.CreateTranslation(Pivot);
}
