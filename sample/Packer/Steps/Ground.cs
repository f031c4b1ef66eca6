using Engine;
using Engine.Assets;
using Engine.Graphics;
using Game;
using Packer.Ground;

namespace Packer.Steps;

/// <summary>
/// Draws the grounds that are described in "art/ground": a surface and borders for each, in all quality levels. Files in its
/// folder "common" are copied.
/// </summary>
sealed class Ground : Step
{
    const string Folder = "art/ground/";

    /// <summary>The asset folder of each quality level, and the factor by which its images are scaled down.</summary>
    static readonly (string Assets, int Shrink)[] qualities = [("Tile/1000/", 1), ("Tile/2000/", 2)];

    /// <summary>The size of a piece in pixels at the highest quality. This is the size of a tile on a large screen.</summary>
    const int PieceSize = 192;

    public override IEnumerable<Job> Find(SourceFolder content)
    {
        var description = content.Files.FirstOrDefault(file => file.Path == Folder + "grounds.json");
        if (description == null)
            yield break;
        foreach (var file in content.In(Folder + "common/"))
            yield return new Job(file.Path, [file], output => Copy(file, output));
        foreach (string name in Surfaces.All.Keys)
            yield return new Job("surface " + name, [description], output => PaintSurface(name, output));
        foreach (var (name, style) in EdgeStyle.All)
            yield return new Job("edge " + name, [description], output => PaintEdges(description, name, style, output));
        yield return new Job("ground materials", [description], output => WriteMaterials(description, output));
        yield return new Job("shore", [description], PaintShore);
        yield return new Job("noise", [description], PaintNoise);
    }

    static void Copy(SourceFile file, JobOutput output)
    {
        string name = file.Path[(Folder + "common/").Length..];
        foreach (var (assets, _) in qualities)
            output.AddAsset(assets + name, name.EndsWith(".prefab") ? AssetKind.Template : AssetKind.Material, file.Bytes);
    }

    static void PaintSurface(string name, JobOutput output)
    {
        using var sheet = Surfaces.All[name]();
        foreach (var (assets, shrink) in qualities)
        {
            byte[] picture = PictureReader.Pack(sheet.ToPicture(shrink), TextureWrap.Repeat);
            output.AddAsset($"{assets}Surfaces/{name}.png", AssetKind.Picture, picture);
        }
    }

    /// <summary>Draws the pieces of a style, and adds atlases that contain them under different names.</summary>
    static void PaintEdges(SourceFile description, string name, EdgeStyle style, JobOutput output)
    {
        foreach (var (assets, shrink) in qualities)
        {
            var sheet = new EdgeSheet(style, PieceSize / shrink);
            output.AddAsset($"{assets}Edges/{name}.png", AssetKind.Picture, sheet.ToAsset());
            foreach (var (atlas, edge) in description.Read<GroundsText>().Atlases)
            {
                if (!EdgeStyle.All.ContainsKey(edge))
                    throw description.Error($"There are no edges \"{edge}\"", atlas);
                string key = $"{assets}TileAtlas/{atlas}.spriteatlas";
                if (edge == name)
                    output.AddAsset(key, AssetKind.Atlas, Json.Write(Atlas(atlas, name, sheet)));
            }
        }
    }

    static AtlasText Atlas(string name, string edge, EdgeSheet sheet)
    {
        var atlas = new AtlasText { Textures = { $"../Edges/{edge}.png" } };
        for (int i = 0; i < GroundPieces.All.Length; i++)
        {
            // The client skips number 17.
            int number = i < 16 ? i + 1 : i + 2;
            atlas.Sprites.Add($"{name}_{number:00}", new AtlasSprite { Area = sheet.Area(i) });
        }
        return atlas;
    }

    static void WriteMaterials(SourceFile description, JobOutput output)
    {
        foreach (var (name, look) in description.Read<GroundsText>().Materials)
        {
            if (!Surfaces.All.ContainsKey(look.Surface))
                throw description.Error($"There is no surface \"{look.Surface}\"", $"\"{name}\"");
            string shader = look.Surface == "shallows" ? "Tovrin/TerrainOceanShader" : "Tovrin/TerrainShader";
            var values = new Dictionary<string, object>
                { ["_SurfaceTex"] = $"../Surfaces/{look.Surface}.png", ["_Color"] = look.Color };
            if (!Surfaces.Built.Contains(look.Surface))
                values["_Varied"] = true;
            string text = Json.Write(new MaterialText(shader, values));
            foreach (var (assets, _) in qualities)
                output.AddAsset($"{assets}Materials/TerrainShader{name}.mat", AssetKind.Material, text);
        }
    }

    /// <summary>Draws an image whose grey levels say in which order pixels fade in or out. All levels cover about the same area.</summary>
    static void PaintNoise(JobOutput output)
    {
        using var sheet = Surfaces.All["noise"]();
        byte[] picture = PictureReader.Pack(sheet.ToPicture(shrink: 4), TextureWrap.Repeat);
        output.AddAsset("Effect/1001/Textures/dissolve_noise.png", AssetKind.Picture, picture);
    }

    static void PaintShore(JobOutput output)
    {
        var stone = RoadStrip.Draw(EdgeStyle.All["road"]);
        var path = RoadStrip.Draw(EdgeStyle.Path);
        foreach (var (assets, _) in qualities)
        {
            AddPicture($"{assets}Roads/stone.png", stone);
            AddPicture($"{assets}Roads/path.png", path);
            foreach (string environment in new[] { "forest", "brazmoria" })
            {
                AddPicture($"{assets}Textures/{environment}_water.png", ShorePictures.Wave());
                for (int i = 1; i <= 5; i++)
                    AddPicture($"{assets}Textures/{environment}_falloff/falloff_0{i}.png", ShorePictures.Bank(i));
            }
        }

        void AddPicture(string key, Picture picture) =>
            output.AddAsset(key, AssetKind.Picture, PictureReader.Pack(picture, TextureWrap.Repeat));
    }

    sealed record GroundsText
    {
        /// <summary>The style of each atlas.</summary>
        public Dictionary<string, string> Atlases { get; init; } = [];

        /// <summary>The look of each material, by its name without "TerrainShader".</summary>
        public Dictionary<string, Look> Materials { get; init; } = [];
    }

    sealed record MaterialText(string Shader, Dictionary<string, object> Values);

    /// <param name="Color">Tints the surface.</param>
    sealed record Look(string Surface, string Color = "#ffffff");
}
