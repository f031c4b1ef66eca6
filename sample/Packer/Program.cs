/*
 * Packs a content folder from the command line: it checks for exactly four arguments, registers
 * the component types, runs ContentPacker with the cache and the output folder, and returns 0 only
 * if there were no errors.
 */
using Engine.Assets;
using Packer;

if (args is not [var content, var packed, var work, var version])
{
    Console.Error.WriteLine("""
        Usage: Packer CONTENT PACKED WORK VERSION
        Packs the files of CONTENT into PACKED. WORK caches the results, so that only changed files are packed again; a new
        VERSION of the packer discards them.
        """);
    return 1;
}

// Scenes and templates can contain the client's components.
ComponentTypes.Add(typeof(Game.GCore).Assembly, nameof(Game));
// Taken before PackedFolder is created, because its constructor already reads bundles.json from
// this folder.
using (FolderLock.Take(work))
{
    var cache = new JobCache(work, version);
    var errors = new ContentPacker(Step.All, new SourceFolder(content), cache, new PackedFolder(packed, work, version)).Run();
    foreach (var error in errors)
        Console.Error.WriteLine(error.ForBuild);
    return errors.Count == 0 ? 0 : 1;
}
