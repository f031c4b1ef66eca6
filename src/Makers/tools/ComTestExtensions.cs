using System.Globalization;
using System.Numerics;
using Engine.Assets;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>
/// Shows models in the windows of test scenes. A graph whose name ends with "wrap_auto" shows the model in its data, which is given as
/// "name|x,y,z|scale,scale,scale".
/// </summary>
public static class ComTestExtensions
{
    const string ModelSuffix = "wrap_auto";

    /// <summary>Loads the models of all graphs in a window.</summary>
    public static void LoadDefaultModels(this GComponent component)
    {
        for (int i = 0; i < component.ChildCount; i++)
        {
            if (component.GetChildAt(i) is GGraph graph)
                graph.LoadDefaultModel();
            else if (component.GetChildAt(i) is GComponent inner)
                inner.LoadDefaultModels();
        }
    }

    public static void LoadDefaultModel(this GGraph graph)
    {
        string[] parts = (graph.Data?.ToString() ?? "").Split('|');
        if (!graph.Name.EndsWith(ModelSuffix, StringComparison.Ordinal) || parts[0].Length == 0)
            return;
        var (position, scale) = (Read(parts.ElementAtOrDefault(1), Vector3.Zero), Read(parts.ElementAtOrDefault(2), Vector3.One));
        RM.GetInstance().LoadResourceAsync<ObjectTemplate>(parts[0], template =>
        {
            if (template == null || graph.Disposed)
                return;
            var model = template.Instantiate();
            graph.ShowSceneObject(model, position, scale);
            if (model.GetInChildren<ParticleSystem>() is { Loops: false } particles)
                particles.Object.GetOrAdd<UIParticleHelper>();
        }, priority: 0, refCount: 1);
    }

    static Vector3 Read(string? text, Vector3 defaultValue) => text?.Split(',') is [var x, var y, var z]
        ? new Vector3(Number(x), Number(y), Number(z))
        : defaultValue;

    static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);
}
