using System.Reflection;
using Engine;
using Engine.Scenes;

namespace Scenes;

/// <summary>A scene to look at. It can be opened in a window by name. Tests draw it off-screen and compare the picture.</summary>
public abstract class TestScene
{
    /// <summary>The name of the class in lowercase letters.</summary>
    public string Name => GetType().Name.ToLowerInvariant();

    /// <summary>Chooses what the scene shows, if it can show several things.</summary>
    public string Subject { get; set; } = "";

    public void Open()
    {
        GameLoop.Drawing += Draw;
        Build();
    }

    public virtual void Close()
    {
        GameLoop.Drawing -= Draw;
        World.Clear();
    }

    /// <summary>Creates the contents. The engine is running, and its scene is empty.</summary>
    protected abstract void Build();

    /// <summary>Called in each frame to draw anything that isn't part of the engine's scene.</summary>
    protected virtual void Draw() { }

    /// <summary>All scenes that only need the engine, by name.</summary>
    public static IReadOnlyDictionary<string, TestScene> All { get; } = In(typeof(TestScene).Assembly);

    /// <summary>The scenes of a program, by name.</summary>
    public static Dictionary<string, TestScene> In(Assembly assembly) => assembly.GetTypes()
        .Where(type => type.IsSubclassOf(typeof(TestScene)) && !type.IsAbstract)
        .Select(type => (TestScene)Activator.CreateInstance(type)!)
        .ToDictionary(scene => scene.Name);
}
