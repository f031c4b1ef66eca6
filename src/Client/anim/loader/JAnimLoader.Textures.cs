using Engine;
using Engine.Assets;
using Engine.Display;
using Engine.Graphics;

namespace Game;

public sealed partial class JAnimLoader
{
    const string RedirectTable = "tex/1000/RepeatTextures.bytes";

    /// <summary>The ids of duplicate textures, and of the textures that are loaded instead.</summary>
    static readonly Dictionary<string, string> redirectTextures = [];

    static readonly CachePool<Texture2DItem> persistentTextureCache = new(0, DEFAULT_CACHEPOOL_CAPACITY);
    static readonly CachePool<Texture2DItem> textureCache = new(TEXTURE_CACHE_TIME, DEFAULT_CACHEPOOL_CAPACITY);
    static readonly Dictionary<Shader, Material> materialsOfShaders = [];

    /// <summary>The game time at which to try again to load a texture; infinity for missing files.</summary>
    static readonly Dictionary<string, double> errorTex = [];

    static readonly HashSet<string> loadingIds = [];

    static readonly Dictionary<string, uint> requestsByPath = [];

    static Texture2DItem? tempTextureItem;

    public static string DefaultAssetTexFolder => "tex/";

    /// <summary>The folder for the chosen quality. Files that are missing there are loaded from the other folder.</summary>
    public static string AssetTexFolder => HighQuality ? DefaultAssetTexFolder : "tex_low/";

    /// <summary>An invisible placeholder until the real texture has loaded.</summary>
    public static Texture2DItem TempTexture
    {
        get
        {
            if (tempTextureItem?.mtexture is not { Alive: true })
            {
                byte[] transparentRed = [255, 0, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0];
                var texture = Screen.Gpu.CreateTexture(2, 2, TextureKind.Color, TextureWrap.Clamp, smooth: true, transparentRed);
                tempTextureItem = new Texture2DItem { mtexture = texture };
            }
            return tempTextureItem;
        }
    }

    static bool HighQuality => GameApp.Instance is not { FairyManager.mQuality: 0 };

    /// <summary>Returns the textures with a figure's images, and starts to load missing ones.</summary>
    /// <returns>False while a texture is loading.</returns>
    public static bool GetBuildJTexture(JBuild build, out JTexture textures, bool async)
    {
        textures = build.mTextures ??= new JTexture();
        textures.SetTextureNum(build.mMaterialNames.Count);
        bool complete = true;
        for (int i = 0; i < build.mMaterialNames.Count; i++)
        {
            var item = textures.GetTextureByIdx(i);
            if (Texture2DItem.IsEmpty(item) && build.mMaterialNames[i].Length > 0)
            {
                item = GetTexture2DFromWexaTex(build.mFileName, build.mMaterialNames[i], async);
                textures.SetTextureByIdx(i, item);

                // Don't wait for textures that can't be loaded.
                complete &= !Texture2DItem.IsEmpty(item) || HasFailed(IdOf(build.mFileName, build.mMaterialNames[i]));
            }
            if (item != null && item != tempTextureItem)
                item.UpdateLife();
        }
        return complete;
    }

    /// <summary>Starts to load the textures of builds that are already loaded.</summary>
    internal static void LoadTexturesAhead(List<string> names)
    {
        foreach (string name in names)
        {
            if (TryGetBuild(name) is { } build)
                GetBuildJTexture(build, out _, async: true);
        }
    }

    /// <summary>The texture, or the placeholder until it has loaded.</summary>
    public static Texture2DItem GetTexture2DFromWexaTex(string asset, string material, bool async)
    {
        string id = IdOf(asset, material);
        var cache = persistantTextureFilenames.Contains(asset) ? persistentTextureCache : textureCache;
        if (HasFailed(id))
            return TempTexture;
        var item = cache.Get(id);
        if (!Texture2DItem.IsEmpty(item))
            return item!;
        LoadTexture2DFromWexaTex(id, cache == textureCache ? LoadTextureCB : LoadPersistantTextureCB, async);
        return cache.Get(id) ?? TempTexture;
    }

    /// <param name="callback">Called with the texture, or null, and its id.</param>
    public static void LoadTexture2DFromWexaTex(string id, Action<Texture?, string> callback, bool async)
    {
        // A synchronous request doesn't wait until an asynchronous one for the same texture has its turn.
        if (!loadingIds.Add(id) && async)
            return;
        string file = id.Replace(".tex", ".png");
        bool found = TryLoad(AssetTexFolder + file) || AssetTexFolder != DefaultAssetTexFolder && TryLoad(DefaultAssetTexFolder + file);
        if (found)
            return;
        loadingIds.Remove(id);
        errorTex[id] = double.PositiveInfinity;
        Log.Error($"The texture {file} is missing");

        bool TryLoad(string path)
        {
            if (!RM.GetInstance().CheckResExists(path.ToLowerInvariant()))
                return false;
            if (async)
            {
                bool queued = RM.GetInstance().LoadResourceAsync<Texture, string, string, Action<Texture?, string>>(
                    path, out uint request, LoadResourceAsyncCB, id, path, callback);
                if (queued)
                    requestsByPath[path] = request;
                return queued;
            }
            if (RM.GetInstance().LoadResource<Texture>(path) is not { } texture)
                return false;
            loadingIds.Remove(id);
            callback(texture, id);
            return true;
        }
    }

    public static void LoadResourceAsyncCB(Texture? texture, string id, string path, Action<Texture?, string> callback)
    {
        loadingIds.Remove(id);
        bool isNeeded = requestsByPath.Remove(path);
        if (texture != null)
            callback(texture, id);
        else if (isNeeded)
            errorTex[id] = Clock.GameTime + TEXTURE_CACHE_TIME;
    }

    public static void LoadTextureCB(Texture? texture, string id) => Store(textureCache, texture, id);

    public static void LoadPersistantTextureCB(Texture? texture, string id) => Store(persistentTextureCache, texture, id);

    /// <summary>All renderers with the same shader share one material. Each renderer sets its own colours and textures.</summary>
    public static Material? GetMaterial(Shader? shader)
    {
        if (shader == null)
            return null;
        if (!materialsOfShaders.TryGetValue(shader, out var material))
            materialsOfShaders[shader] = material = new Material(shader);
        return material;
    }

    /// <summary>Makes all textures load again, from another folder if the quality has changed.</summary>
    public static void ClearTextureCache()
    {
        textureCache.Clear();
        JAnimRender.ClearCache();
        loadingIds.Clear();

        // Cancel by request, not by path: cancelling a path also rejects new requests for it within the next second.
        foreach (uint request in requestsByPath.Values)
            RM.GetInstance().CancelLoading(request);
        requestsByPath.Clear();
    }

    static bool HasFailed(string id) => errorTex.TryGetValue(id, out double retryTime) && Clock.GameTime < retryTime;

    /// <summary>The file contains lines with the id of a texture, a comma and the id of the one to load instead.</summary>
    static void LoadRedirectTexDict()
    {
        if (!RM.GetInstance().CheckResExists(RedirectTable.ToLowerInvariant()))
            return;
        string text = RM.GetInstance().LoadResource<DataAsset>(RedirectTable)?.Text ?? "";
        foreach (string line in text.Split("\r\n"))
        {
            if (line.Split(',') is [var id, var same, ..])
                redirectTextures[id] = same;
        }
    }

    static string IdOf(string asset, string material)
    {
        string id = $"{asset}/{material}";
        return redirectTextures.GetValueOrDefault(id, id);
    }

    static void Store(CachePool<Texture2DItem> cache, Texture? texture, string id)
    {
        if (texture == null)
            return;
        var item = cache.Get(id);
        if (item == null)
            cache.Put(id, item = new Texture2DItem());
        item.mtexture = texture;
    }
}
