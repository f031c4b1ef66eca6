/*
 * Converts between objects and JSON text, and leaves files and path decoding to the base class.
 */
using Engine;

namespace Game;

/// <summary>Stores config files as JSON.</summary>
[NotReplaceable]
public class JsonContainer : ConfigContainerBase, IConfigContainer
{
    public virtual object? LoadConfig(Type type, string path) => LoadText(path, out string text) ? Json.Read(type, text) : null;

    /// <summary>
    /// Goes through the other overload, so overriding that one changes both.
    /// </summary>
    public virtual T? LoadConfig<T>(string path) where T : class => (T?)LoadConfig(typeof(T), path);

    public virtual bool SaveToDisk(string path, object data) => SaveText(path, Json.Write(data));
}
