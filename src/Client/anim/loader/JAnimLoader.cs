using Engine;

namespace Game;

/// <summary>
/// Through it all animations, builds and their textures are loaded; all who show the same asset share it. Starts when it is
/// first used, with the placeholders for what is missing.
/// </summary>
[ForScripts]
public sealed partial class JAnimLoader
{
    public const string DEFAULT_ANIM_NAME = "noimage_large";
    public const string DEFAULT_LOADING_NAME = "noimage_small";
    public const int DEFAULT_CACHEPOOL_CAPACITY = 50;
    public const int ANIM_FRAME_CAPACITY = 5000;
    public const int BUILD_FRAME_CAPACITY = 5000;
    public const int ANIM_ELEMENT_CAPACITY = 400000;
    public const int ANIM_CACHE_TIME = 30;
    public const int TEXTURE_CACHE_TIME = 30;

    const string AssetAnimFolder = "animFile/";
    const string AnimEntry = "anim.bin";
    const string BuildEntry = "build.bin";

    /// <summary>Assets that stand in for missing ones, and stay for ever.</summary>
    public static readonly IReadOnlyList<string> persistantTextureFilenames =
        [DEFAULT_ANIM_NAME, DEFAULT_LOADING_NAME, "loading"];

    static readonly CachePool<JBuild> buildCache = new(0, DEFAULT_CACHEPOOL_CAPACITY);
    static readonly CachePool<JAnimsDesc> animDescCache = new(0, DEFAULT_CACHEPOOL_CAPACITY);
    static readonly CachePool<JAnims> persistentAnimsCache = new(0, DEFAULT_CACHEPOOL_CAPACITY);
    static readonly CachePool<JAnims> animCache = new(ANIM_CACHE_TIME, DEFAULT_CACHEPOOL_CAPACITY);
    static readonly Stack<List<JAnimDesc>> freeAnimDescLists = new();

    static JAnimLoader()
    {
        SimplePool<JAnimFrame>.SetCapacity(ANIM_FRAME_CAPACITY);
        SimplePool<JBuildFrame>.SetCapacity(BUILD_FRAME_CAPACITY);
        SimplePool<JAnimElement>.SetCapacity(ANIM_ELEMENT_CAPACITY);
        LoadRedirectTexDict();
        foreach (string name in persistantTextureFilenames)
        {
            if (ReadAnims(name, new JAnims()) is { } anims)
                persistentAnimsCache.Put(name, anims);
        }
        defAnimDesc = GetAnimDesc(DEFAULT_ANIM_NAME);
        defBuild = GetBuild(DEFAULT_ANIM_NAME);
        defAnims = GetAnims(DEFAULT_ANIM_NAME);
        LowMemoryRegistry.Register(LowMemoryMode);
    }

    JAnimLoader() { }

    public static JAnimsDesc? defAnimDesc { get; private set; }

    public static JBuild? defBuild { get; private set; }

    public static JAnims? defAnims { get; private set; }

    /// <summary>Loads at once what isn't there yet; null when it can't be.</summary>
    public static JAnims? GetAnims(string name) => TryGetAnims(name) ?? Keep(animCache, name, ReadAnims(name, null));

    public static JAnimsDesc? GetAnimDesc(string name) => TryGetAnimDesc(name)
        ?? Keep(animDescCache, name, Read(name, AnimEntry, static (file, name) => ReadDescription(file, name)));

    public static JBuild? GetBuild(string name) => TryGetBuild(name)
        ?? Keep(buildCache, name, Read(name, BuildEntry, static (file, name) => ReadBuild(file, name)));

    /// <summary>Null when it isn't loaded. Finding it counts as use.</summary>
    public static JAnims? TryGetAnims(string name) => persistentAnimsCache.Get(name) ?? animCache.Get(name);

    public static JAnimsDesc? TryGetAnimDesc(string name) => animDescCache.Get(name);

    public static JBuild? TryGetBuild(string name) => buildCache.Get(name);

    /// <summary>
    /// Gives what is loaded already, or begins to read the file. The callback then first tries to get the record, which an
    /// earlier one may have made of the same bytes, and otherwise hands its arguments to the method named as this one with
    /// "Callback".
    /// </summary>
    /// <param name="path">What the read is cancelled by; empty when there is none.</param>
    public static JAnims? GetAnimsAsync(string name, Action<string, string, int> callback, out string path) =>
        Begin(TryGetAnims(name), name, AnimEntry, callback, prior: true, out path);

    public static JAnimsDesc? GetAnimDescAsync(string name, Action<string, string, int> callback, out string path) =>
        Begin(TryGetAnimDesc(name), name, AnimEntry, callback, prior: false, out path);

    public static JBuild? GetBuildAsync(string name, Action<string, string, int> callback, out string path) =>
        Begin(TryGetBuild(name), name, BuildEntry, callback, prior: false, out path);

    public static void GetAnimsAsyncCallback(string name, string path, int length) => Keep(animCache, name,
        Guard(name, ZipFileReader.OpenBinaryCallback(path, length), static (file, _) => LoadAnim(file, null)));

    public static void GetAnimDescAsyncCallback(string name, string path, int length) => Keep(animDescCache, name,
        Guard(name, ZipFileReader.OpenBinaryCallback(path, length), static (file, name) => ReadDescription(file, name)));

    public static void GetBuildAsyncCallback(string name, string path, int length) => Keep(buildCache, name,
        Guard(name, ZipFileReader.OpenBinaryCallback(path, length), static (file, name) => ReadBuild(file, name)));

    /// <summary>What the read of an asset's animations is cancelled by.</summary>
    internal static string AnimPath(string name) => ZipFileReader.PathOf(AssetAnimFolder + name, AnimEntry);

    internal static string BuildPath(string name) => ZipFileReader.PathOf(AssetAnimFolder + name, BuildEntry);

    /// <summary>Loads what the server announces.</summary>
    public static void StartPreLoadAssets(List<string> names)
    {
        foreach (string name in names)
        {
            GetAnims(name);
            GetBuild(name);
        }
    }

    /// <summary>An empty list, perhaps used before.</summary>
    public static List<JAnimDesc> PopAnimDescLst() => freeAnimDescLists.TryPop(out var list) ? list : [];

    public static void PushAnimDescLst(List<JAnimDesc> list)
    {
        list.Clear();
        freeAnimDescLists.Push(list);
    }

    /// <summary>Reads an animation file past all caches.</summary>
    /// <param name="into">A record to fill, if there is one.</param>
    public static JAnims? LoadAnim(string name, JAnims? into) =>
        ZipFileReader.OpenBinaryReader(AssetAnimFolder + name, AnimEntry) is { } file ? LoadAnim(file, into) : null;

    /// <summary>Each frame: lets go of what nobody has used for a while.</summary>
    public static void UpdateLife()
    {
        animCache.UpdateLife();
        textureCache.UpdateLife();
        JAnimRender.UpdateCacheLife();
    }

    /// <summary>Forgets what belongs to a level that was left.</summary>
    public static void ClearCache()
    {
        buildCache.Clear();
        animCache.Clear();
        textureCache.Clear();
        JAnimRender.ClearCache();
    }

    /// <summary>For scripts; the textures follow when their cache is cleared.</summary>
    public static void SetQuality(int quality) { }

    /// <summary>For scripts.</summary>
    public static void LowMemoryMode() { }

    static JAnims? ReadAnims(string name, JAnims? into)
    {
        try
        {
            return LoadAnim(name, into);
        }
        catch (InvalidDataException e)
        {
            Log.Warning($"GetAnim:{name} Exception:{e.Message}");
            return null;
        }
    }

    static JAnimsDesc? ReadDescription(JAnimFileItem file, string name)
    {
        if (LoadAnimDesc(file, null) is not { } description)
            return null;
        description.mAnimFile = name;
        foreach (var anim in description.mAnims)
            anim.mAnimFile = name;
        return description;
    }

    static JBuild? ReadBuild(JAnimFileItem file, string name)
    {
        if (LoadBuild(file, null) is not { } build)
            return null;
        build.mFileName = name;
        if (build.mName.Length == 0)
            build.mName = name;
        return LoadBuild(build);
    }

    static T? Read<T>(string name, string entry, Func<JAnimFileItem, string, T?> read) where T : ObjectLifeCycle =>
        Guard(name, ZipFileReader.OpenBinaryReader(AssetAnimFolder + name, entry), read);

    /// <summary>A damaged file counts as missing, so that whoever waits for it goes on.</summary>
    static T? Guard<T>(string name, JAnimFileItem? file, Func<JAnimFileItem, string, T?> read) where T : ObjectLifeCycle
    {
        try
        {
            return file == null ? null : read(file, name);
        }
        catch (InvalidDataException e)
        {
            Log.Error($"Animations of {name} can't be read: {e.Message}");
            return null;
        }
    }

    static T? Keep<T>(CachePool<T> cache, string name, T? record) where T : ObjectLifeCycle, new()
    {
        if (record != null)
            cache.Put(name, record);
        return record;
    }

    static T? Begin<T>(
        T? ready, string name, string entry, Action<string, string, int> callback, bool prior, out string path) where T : class
    {
        path = ready != null ? "" : ZipFileReader.OpenAsyncBinaryReader(name, AssetAnimFolder + name, entry, callback, prior);
        return ready;
    }
}
