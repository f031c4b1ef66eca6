/*
 * Reads, writes and deletes text files for the containers, after decoding each path through
 * PathMapping.
 */
using System.Text;
using Engine;

namespace Game;

/// <summary>The base of config containers. Paths can contain placeholders; see <see cref="PathMapping"/>.</summary>
[NotReplaceable]
public abstract class ConfigContainerBase
{
    public virtual bool LoadText(string path, out string text)
    {
        path = PathMapping.GetInstance().DecodePath(path);
        bool found = File.Exists(path);
        // The text is empty for a missing file and for an empty one; only the return value tells
        // them apart.
        text = found ? File.ReadAllText(path) : "";
        return found;
    }

    public virtual bool SaveText(string path, string text)
    {
        SafeFile.Write(PathMapping.GetInstance().DecodePath(path), Encoding.UTF8.GetBytes(text));
        return true;
    }

    public virtual bool DeleteFromDisk(string path)
    {
        path = PathMapping.GetInstance().DecodePath(path);
        if (File.Exists(path))
            File.Delete(path);
        // A file that was already missing counts as deleted.
        return true;
    }
}
