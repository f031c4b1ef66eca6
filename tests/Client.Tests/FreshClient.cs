using System.Reflection;
using System.Runtime.Loader;
using Engine;
using Engine.Scenes;

namespace Game.Tests;

/// <summary>
/// A client is one per process: its managers are static. This gives a test a copy of its own, in which nothing that
/// another test did can be seen.
/// </summary>
public static class FreshClient
{
    /// <param name="test">A static method without captured values, as it runs in another copy of its class.</param>
    public static void Run(Action test)
    {
        if (test.Method is not { IsStatic: true } && test.Target?.GetType().GetFields().Any(field => !field.IsStatic) == true)
            throw new ArgumentException("The test captures values; they don't exist in the fresh client");
        string folder = Directory.CreateTempSubdirectory("client-").FullName;
        try
        {
            var copy = new Copy(Directory.CreateDirectory(Path.Combine(folder, "program")).FullName)
                .LoadFromAssemblyName(typeof(FreshClient).Assembly.GetName());
            var enter = copy.GetType(typeof(FreshClient).FullName!)!
                .GetMethod(nameof(Enter), BindingFlags.Static | BindingFlags.NonPublic)!;
            enter.Invoke(null, BindingFlags.DoNotWrapExceptions, null,
                [test.Method.DeclaringType!.FullName, test.Method.Name, Directory.CreateDirectory(Path.Combine(folder, "data")).FullName],
                null);
        }
        finally
        {
            Delete(folder);
        }
    }

    /// <summary>What the game still writes in the background can come between.</summary>
    static void Delete(string folder)
    {
        const int Longest = 1000;
        for (int pause = 1; ; pause *= 2)
        {
            try
            {
                Directory.Delete(folder, recursive: true);
                return;
            }
            catch (IOException) when (pause < Longest)
            {
                Thread.Sleep(pause);
            }
        }
    }

    static void Enter(string type, string method, string folder)
    {
        Folders.Persistent = folder;

        // All games on the machine share something there.
        Environment.SetEnvironmentVariable("XDG_DATA_HOME", folder);
        var found = typeof(FreshClient).Assembly.GetType(type)!.GetMethod(method,
            BindingFlags.Static | BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic)!;
        object? target = found.IsStatic ? null : Activator.CreateInstance(found.DeclaringType!, nonPublic: true);
        try
        {
            found.Invoke(target, BindingFlags.DoNotWrapExceptions, null, null, null);
        }
        finally
        {
            // The copy itself stays loaded. What the game holds would add up, and its lines would go on asking for servers.
            World.Clear();
            Preferences.Finish();
        }
    }

    /// <summary>
    /// Loads the program's own libraries anew. Those of others are shared, and so are the message classes: there are
    /// thousands, which takes longer than most tests, and all they keep are spare messages.
    /// </summary>
    sealed class Copy(string folder) : AssemblyLoadContext("client")
    {
        static readonly string[] own =
            [typeof(FreshClient).Assembly.GetName().Name!, "Engine", "Client", "Makers", "Formats", "Servers", "Scenes", "Play"];

        protected override Assembly? Load(AssemblyName name)
        {
            if (!own.Contains(name.Name))
                return null;
            string file = name.Name + ".dll";
            // .NET uses what was compiled ahead only once for each path, and would compile anew for all other copies.
            string link = Path.Combine(folder, file);
            File.CreateSymbolicLink(link, Path.Combine(AppContext.BaseDirectory, file));
            return LoadFromAssemblyPath(link);
        }
    }
}
