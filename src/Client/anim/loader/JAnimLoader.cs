using Engine;

namespace Game;

/// <summary>
/// Loads animations, builds (the images of animated figures) and their textures. All users of an asset share them. The first use
/// also loads placeholders for missing assets.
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

    /// <summary>Placeholders, which are never unloaded.</summary>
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

    /// <summary>Loads the animations now if necessary. Null if that is impossible.</summary>
    public static JAnims? GetAnims(string name) => TryGetAnims(name) ?? Store(animCache, name, ReadAnims(name, into: null));

    public static JAnimsDesc? GetAnimDesc(string name) => TryGetAnimDesc(name)
        ?? Store(animDescCache, name, Read(name, AnimEntry, static (file, name) => ReadDescription(file, name)));

    public static JBuild? GetBuild(string name) => TryGetBuild(name)
        ?? Store(buildCache, name, Read(name, BuildEntry, static (file, name) => ReadBuild(file, name)));

    /// <summary>Null if the animations aren't loaded. Otherwise, they count as used, so the cache keeps them.</summary>
    public static JAnims? TryGetAnims(string name) => persistentAnimsCache.Get(name) ?? animCache.Get(name);

    public static JAnimsDesc? TryGetAnimDesc(string name) => animDescCache.Get(name);

    public static JBuild? TryGetBuild(string name) => buildCache.Get(name);

    /// <summary>
    /// Returns animations that are already loaded, or starts to read the file and returns null. The callback must first call
    /// <see cref="TryGetAnims"/>, because another callback may have parsed the same bytes already. If the result is null, the
    /// callback must pass its arguments to <see cref="GetAnimsAsyncCallback"/>. Descriptions and builds are loaded in the same way.
    /// </summary>
    /// <param name="path">Identifies the request if you want to cancel it; empty if there is none.</param>
    public static JAnims? GetAnimsAsync(string name, Action<string, string, int> callback, out string path) =>
        Begin(TryGetAnims(name), name, AnimEntry, callback, hasPriority: true, out path);

    public static JAnimsDesc? GetAnimDescAsync(string name, Action<string, string, int> callback, out string path) =>
        Begin(TryGetAnimDesc(name), name, AnimEntry, callback, hasPriority: false, out path);

    public static JBuild? GetBuildAsync(string name, Action<string, string, int> callback, out string path) =>
        Begin(TryGetBuild(name), name, BuildEntry, callback, hasPriority: false, out path);

    public static void GetAnimsAsyncCallback(string name, string path, int length) => Store(animCache, name,
        TryRead(name, ZipFileReader.OpenBinaryCallback(path, length), static (file, _) => LoadAnim(file, into: null)));

    public static void GetAnimDescAsyncCallback(string name, string path, int length) => Store(animDescCache, name,
        TryRead(name, ZipFileReader.OpenBinaryCallback(path, length), static (file, name) => ReadDescription(file, name)));

    public static void GetBuildAsyncCallback(string name, string path, int length) => Store(buildCache, name,
        TryRead(name, ZipFileReader.OpenBinaryCallback(path, length), static (file, name) => ReadBuild(file, name)));

    /// <summary>Identifies the request for an asset's animations, as in <see cref="GetAnimsAsync"/>.</summary>
    internal static string AnimPath(string name) => ZipFileReader.PathOf(AssetAnimFolder + name, AnimEntry);

    internal static string BuildPath(string name) => ZipFileReader.PathOf(AssetAnimFolder + name, BuildEntry);

    /// <summary>Loads assets that the server announces.</summary>
    public static void StartPreLoadAssets(List<string> names)
    {
        foreach (string name in names)
        {
            GetAnims(name);
            GetBuild(name);
        }
    }

    /// <summary>Returns an empty list from the pool.</summary>
    public static List<JAnimDesc> PopAnimDescLst() => freeAnimDescLists.TryPop(out var list) ? list : [];

    public static void PushAnimDescLst(List<JAnimDesc> list)
    {
        list.Clear();
        freeAnimDescLists.Push(list);
    }

    /// <summary>Reads an animation file without any cache.</summary>
    /// <param name="into">An existing instance to fill, or null.</param>
    public static JAnims? LoadAnim(string name, JAnims? into) =>
        ZipFileReader.OpenBinaryReader(AssetAnimFolder + name, AnimEntry) is { } file ? LoadAnim(file, into) : null;

    /// <summary>Called each frame. Unloads what hasn't been used for a while.</summary>
    public static void UpdateLife()
    {
        animCache.UpdateLife();
        textureCache.UpdateLife();
        JAnimRender.UpdateCacheLife();
    }

    /// <summary>Called when the player leaves a level.</summary>
    public static void ClearCache()
    {
        buildCache.Clear();
        animCache.Clear();
        textureCache.Clear();
        JAnimRender.ClearCache();
    }

    /// <summary>Does nothing, unless scripts replace it. Textures keep their quality until <see cref="ClearTextureCache"/>.</summary>
    public static void SetQuality(int quality) { }

    /// <summary>Does nothing, unless scripts replace it.</summary>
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
        if (LoadAnimDesc(file, into: null) is not { } description)
            return null;
        description.mAnimFile = name;
        foreach (var anim in description.mAnims)
            anim.mAnimFile = name;
        return description;
    }

    static JBuild? ReadBuild(JAnimFileItem file, string name)
    {
        if (LoadBuild(file, into: null) is not { } build)
            return null;
        build.mFileName = name;
        if (build.mName.Length == 0)
            build.mName = name;
        return LoadBuild(build);
    }

    static T? Read<T>(string name, string entry, Func<JAnimFileItem, string, T?> read) where T : ObjectLifeCycle =>
        TryRead(name, ZipFileReader.OpenBinaryReader(AssetAnimFolder + name, entry), read);

    /// <summary>Treats damaged files as missing, so that nobody waits for them.</summary>
    static T? TryRead<T>(string name, JAnimFileItem? file, Func<JAnimFileItem, string, T?> read) where T : ObjectLifeCycle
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

    static T? Store<T>(CachePool<T> cache, string name, T? record) where T : ObjectLifeCycle, new()
    {
        if (record != null)
            cache.Put(name, record);
        return record;
    }

    static T? Begin<T>(
        T? ready, string name, string entry, Action<string, string, int> callback, bool hasPriority, out string path) where T : class
    {
        path = ready != null ? "" : ZipFileReader.OpenAsyncBinaryReader(name, AssetAnimFolder + name, entry, callback, hasPriority);
        return ready;
    }
}
