/*
 * Loads and saves config objects through ProtoRecords, after PathMapping has turned the given path
 * into that of a file.
 */
using Engine;

namespace Game;

/// <summary>Stores config files as protobuf.</summary>
[NotReplaceable]
public class ProtobufContainer : ConfigContainerBase, IConfigContainer
{
    public virtual object? LoadConfig(Type type, string path)
    {
        path = PathMapping.GetInstance().DecodePath(path);
        byte[] bytes = File.Exists(path) ? File.ReadAllBytes(path) : [];
        // Missing and empty files both give null, but damaged bytes throw an exception from
        // ProtoRecords.
        return bytes.Length == 0 ? null : ProtoRecords.Read(type, bytes);
    }

    public virtual T? LoadConfig<T>(string path) where T : class => (T?)LoadConfig(typeof(T), path);

    public virtual bool SaveToDisk(string path, object data)
    {
        SafeFile.Write(PathMapping.GetInstance().DecodePath(path), ProtoRecords.Write(data));
        return true;
    }
}
