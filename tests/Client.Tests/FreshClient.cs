using System.Reflection;
using System.Runtime.Loader;
using Engine;
using Engine.Scenes;

namespace Game.Tests;

/// <summary>
/// Gives a test its own copy of the client. The client's managers are static, so tests that share a copy would affect each other.
/// </summary>
public static class FreshClient
{
    /// <param name="test">A static method without captured values, because it runs in another copy of its class.</param>
    public static void Run(Action test)
    {
        if (test.Method is not { IsStatic: true } && test.Target?.GetType().GetFields().Any(field => !field.IsStatic) == true)
            throw new ArgumentException("The test captures values; they don't exist in the fresh client");
        string data = Directory.CreateTempSubdirectory("client-data-").FullName;
        try
        {
            var copy = new Copy().LoadFromAssemblyName(typeof(FreshClient).Assembly.GetName());
            var enter = copy.GetType(typeof(FreshClient).FullName!)!
                .GetMethod(nameof(Enter), BindingFlags.Static | BindingFlags.NonPublic)!;
            enter.Invoke(null, BindingFlags.DoNotWrapExceptions, null, [test.Method.DeclaringType!.FullName, test.Method.Name, data], null);
        }
        finally
        {
            Delete(data);
        }
    }

    /// <summary>Tries again if the game is still writing to the folder in the background.</summary>
    static void Delete(string folder)
    {
        const int MaxPause = 1000;
        for (int pause = 1; ; pause *= 2)
        {
            try
            {
                Directory.Delete(folder, recursive: true);
                return;
            }
            catch (IOException) when (pause < MaxPause)
            {
                Thread.Sleep(pause);
            }
        }
    }

    static void Enter(string type, string method, string folder)
    {
        // All games of a user share the files in this folder. Set it before the next line, which would otherwise create the previous
        // test's folder again.
        Environment.SetEnvironmentVariable("XDG_DATA_HOME", folder);
        Folders.Persistent = folder;
        var found = typeof(FreshClient).Assembly.GetType(type)!.GetMethod(method,
            BindingFlags.Static | BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic)!;
        object? target = found.IsStatic ? null : Activator.CreateInstance(found.DeclaringType!, nonPublic: true);
        try
        {
            found.Invoke(target, BindingFlags.DoNotWrapExceptions, null, null, null);
        }
        finally
        {
            // The copy of the client stays in memory. Without this, the objects of all copies would add up, and their connections
            // would continue to look for servers.
            World.Clear();
            Preferences.Finish();
        }
    }

    /// <summary>
    /// Loads its own copy of the client's libraries. Packages are shared, and so are the servers, whose static fields are only tables,
    /// and the thousands of message classes, whose only state is a pool of spare messages: loading them takes long.
    /// </summary>
    sealed class Copy() : AssemblyLoadContext("client")
    {
        static readonly string[] own =
            [typeof(FreshClient).Assembly.GetName().Name!, "Engine", "Client", "Makers", "Formats", "Scenes", "Play"];

        /// <summary>Contains links to the libraries. It exists until the process ends, because stack traces need the files.</summary>
        static readonly string links = Directory.CreateTempSubdirectory("client-").FullName;

        readonly string folder = Directory.CreateDirectory(Path.Combine(links, Path.GetRandomFileName())).FullName;

        static Copy() => AppDomain.CurrentDomain.ProcessExit += static (_, _) => Directory.Delete(links, recursive: true);

        protected override Assembly? Load(AssemblyName name)
        {
            if (!own.Contains(name.Name))
                return null;

            // Each copy needs a path of its own: .NET uses precompiled code only once per path, and would compile it for all other copies.
            foreach (string file in new[] { name.Name + ".pdb", name.Name + ".dll" })
                File.CreateSymbolicLink(Path.Combine(folder, file), Path.Combine(AppContext.BaseDirectory, file));
            return LoadFromAssemblyPath(Path.Combine(folder, name.Name + ".dll"));
        }
    }
}
