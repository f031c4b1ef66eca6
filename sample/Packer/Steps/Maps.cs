/*
 * Turns each map file into three assets: the ground with its roads as bytes, and two JSON lists of
 * objects. Make drives the conversion: Check rejects bad input before anything is built, then
 * ground and roads are made from the text, and the objects are made last because they need both.
 * Nothing is shared between jobs, so each map stands alone.
 */
using System.Numerics;
using Engine;
using Engine.Assets;
using Game;
using Packer.Maps;

namespace Packer.Steps;

/// <summary>
/// Converts the files in "maps". Each gives the ground and roads of a level, and two lists of objects: one for the client and
/// one for the servers.
/// </summary>
sealed class Maps : Step
{
    const string Folder = "maps/";
    const string Target = "map/1000/save/";

    /// <summary>The figure with the images of all objects.</summary>
    const string Figure = "things";

    const int Firelight = 0xFFC98A;

    public override IEnumerable<Job> Find(SourceFolder content) =>
        content.In(Folder, ".json").Select(file => new Job(file.Path, [file], output => Make(file, output)));

    static void Make(SourceFile file, JobOutput output)
    {
        var text = file.Read<MapText>();
        Check(file, text);
        var ground = new Packer.Maps.MapGround(text);
        var roads = new MapRoads(text);
        string name = Target + Path.GetFileNameWithoutExtension(file.Path);
        output.AddAsset(name + ".bytes", AssetKind.Data, WriteGround(ground, roads));
        // A lookup gives an empty sequence for a missing key, so both lists are written even when
        // a map has no workable objects, or only those.
        var thingsByWorkable = new MapThings(text, ground, roads).All.ToLookup(thing => text.Workable.Contains(KindOf(thing.Picture)));
        output.AddAsset(name + ".json", AssetKind.Data, WriteThings(thingsByWorkable[false], text.Lights));
        output.AddAsset(name + "_workable.json", AssetKind.Data, WriteThings(thingsByWorkable[true], text.Lights));
    }

    static void Check(SourceFile file, MapText text)
    {
        foreach (string row in text.Sketch.Concat(text.Patches.SelectMany(patch => patch.Rows)))
        {
            // Spaces are allowed without an entry in Grounds. FirstOrDefault gives '\0' when every
            // letter is known, which is why that value means "no error".
            if (row.FirstOrDefault(letter => letter != ' ' && !text.Grounds.ContainsKey(letter)) is var unknown and not '\0')
                throw file.Error($"\"{unknown}\" isn't a ground", row);
        }
        // Comparing each row with the number of rows enforces the square: a sketch of 40 rows
        // needs 40 letters in each.
        if (text.Sketch.Find(row => row.Length != text.Sketch.Count) is { } odd)
            throw file.Error($"This row has {odd.Length} letters, but the sketch must be a square of {text.Sketch.Count}", odd);
    }

    static byte[] WriteGround(Packer.Maps.MapGround ground, MapRoads roads)
    {
        // Road points are scaled and then shifted by half the size, so a point at (0, 0) lands in
        // the middle of the grid.
        var center = new Vector2(ground.Size / 2);
        return TileMapWriter.Write(ground.Size, ground.Size, (x, y) => ground[x, y],
            [.. roads.All.Select(road => (road.Type, road.Points.ConvertAll(point => point / WorldMapGenerator.mapScale + center)))]);
    }

    /// <summary>
    /// Digits go first, then hyphens, so "tree-12" and "tree12" both become "tree", but "tree-1-2"
    /// becomes "tree-1".
    /// </summary>
    static string KindOf(string picture) => picture.TrimEnd("0123456789".ToCharArray()).TrimEnd('-');

    /// <summary>
    /// Objects are grouped by kind, but lights are looked up by the full picture name, so "lamp-1"
    /// can shine while "lamp-2" doesn't. A picture without an entry gets 0, which means no light.
    /// </summary>
    static string WriteThings(IEnumerable<(string Picture, Vector2 Place)> things, Dictionary<string, float> lights)
    {
        var byKind = things.GroupBy(thing => KindOf(thing.Picture));
        return Json.Write(new Dictionary<string, object>
        {
            ["ents"] = byKind.ToDictionary(
                kind => kind.Key,
                kind => kind.Select(thing => Write(thing.Picture, thing.Place, lights.GetValueOrDefault(thing.Picture)))),
        });
    }

    static Dictionary<string, object> Write(string picture, Vector2 place, float light)
    {
        var thing = new Dictionary<string, object>
        {
            ["x"] = MathF.Round(place.X, 2),
            ["z"] = MathF.Round(place.Y, 2),
            ["build"] = Figure,
            ["bank"] = Figure,
            ["animname"] = picture,
        };
        if (light > 0)
        {
            // The client expects hundredths.
            thing["light_radius"] = (int)(light * 100);
            thing["light_falloff"] = 167;
            thing["light_intensity"] = 75;
            thing["light_color"] = Firelight;
        }
        return thing;
    }
}
