using System.Reflection;
using Engine;
using Engine.Scenes;

namespace Scenes;

/// <summary>
/// Something to look at: opened in a window by its name, and drawn off-screen by the tests, which compare the picture.
/// </summary>
public abstract class TestScene
{
    /// <summary>The class's name in small letters.</summary>
    public string Name => GetType().Name.ToLowerInvariant();

    /// <summary>What is to be seen, for a scene that can show several things.</summary>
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

    /// <summary>Makes what is to be seen. The engine was started, its scene is empty.</summary>
    protected abstract void Build();

    /// <summary>Draws each frame what isn't part of the engine's scene.</summary>
    protected virtual void Draw() { }

    /// <summary>All scenes that need only the engine, by name.</summary>
    public static IReadOnlyDictionary<string, TestScene> All { get; } = In(typeof(TestScene).Assembly);

    /// <summary>Those of a program, by name.</summary>
    public static Dictionary<string, TestScene> In(Assembly assembly) => assembly.GetTypes()
        .Where(type => type.IsSubclassOf(typeof(TestScene)) && !type.IsAbstract)
        .Select(type => (TestScene)Activator.CreateInstance(type)!)
        .ToDictionary(scene => scene.Name);
}
